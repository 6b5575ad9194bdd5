#pragma once
#include "engine/canvas/Graphic.h"

namespace brawl::engine {

/// Sets the size that layouts use for an element, instead of the size of its content. Negative sizes are ignored.
class SCRIPT LayoutElement : public Component {
public:
    SCRIPT bool ignoresLayout = false;
    SCRIPT float preferredWidth = -1;
    SCRIPT float preferredHeight = -1;
    /// How much of the remaining space the element gets, compared to the other elements.
    SCRIPT float flexibleWidth = 0;
    SCRIPT float flexibleHeight = 0;
};

/// The base class of components that arrange the child elements of their object.
class SCRIPT Layout : public Component, public Sized {
public:
    Vector4 padding;  ///< in canvas units: left, bottom, right, top
    /// The position of the children if they don't fill the layout. (0, 0) is the lower left corner, and (1, 1) is the
    /// upper right corner.
    Vector2 alignment{0, 1};

    /// Applies the layout components of an object. First resizes the object's own element, and then arranges its
    /// children.
    static void Apply(const SceneObject& object);
    /// Returns the preferred size of an element. If it has no preferred width or height, returns the current one.
    static Vector2 GetPreferredSize(const SceneObject& element);
    /// Returns how many times layouts have resized elements since the program started. If this number doesn't change
    /// during a layout update, the layout is complete.
    static int get_resizeCount();

protected:
    virtual void ArrangeChildren(Rectangle& ownRectangle) = 0;
    /// Returns the rectangle of a child, or null if the layout ignores the child.
    static Rectangle* FindRectangleToArrange(const SceneObject& child);
    int CountChildrenToArrange() const;
    /// Sets the size and position of a child. The position is the distance between the lower left corners of parent and
    /// child.
    static void PlaceChild(Rectangle& child, Vector2 lowerLeftCorner, Vector2 size);
};

/// Arranges elements in a row or a column.
class SCRIPT LineLayout : public Layout {
public:
    SCRIPT float spacing = 0;
    bool controlsWidth = false;  ///< resizes children to their preferred width plus a share of the remaining width
    bool controlsHeight = false;
    bool expandsWidth = false;  ///< all children get a share of the remaining width, even without `flexibleWidth`
    bool expandsHeight = false;

    Vector2 get_preferredSize() const override;

protected:
    void ArrangeChildren(Rectangle& ownRectangle) override;
    virtual bool IsHorizontal() const = 0;
};

/// Arranges elements from left to right.
class SCRIPT HorizontalLayout : public LineLayout {
protected:
    bool IsHorizontal() const override { return true; }
};

/// Arranges elements from top to bottom.
class SCRIPT VerticalLayout : public LineLayout {
protected:
    bool IsHorizontal() const override { return false; }
};

/// Arranges elements of equal size in rows, starting at the upper left corner.
class SCRIPT GridLayout : public Layout {
public:
    enum class Constraint { Flexible, FixedColumnCount, FixedRowCount };

    SCRIPT Vector2 cellSize{100, 100};
    SCRIPT Vector2 spacing;
    SCRIPT Constraint constraint = Constraint::Flexible;  ///< Flexible: as many columns as fit into the width
    SCRIPT int constraintCount = 2;                       ///< the fixed number of columns or rows

    Vector2 get_preferredSize() const override;

protected:
    void ArrangeChildren(Rectangle& ownRectangle) override;

private:
    int CountColumns(int childCount, float width) const;
};

/// Resizes its element to the preferred size of the element's content.
class SCRIPT ContentFitter : public Component {
public:
    SCRIPT bool fitsWidth = false;
    SCRIPT bool fitsHeight = true;
};

/// Resizes its element so that the element keeps its aspect ratio.
class SCRIPT AspectFitter : public Component {
public:
    enum class Mode { WidthDecides, HeightDecides, InsideParent, AroundParent };

    Mode mode = Mode::InsideParent;
    SCRIPT float aspect = 1;  ///< width / height
};

}  // namespace brawl::engine
