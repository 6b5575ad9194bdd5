#pragma once
#include "engine/canvas/Graphic.h"

namespace brawl::engine {

/// Sets the size that layouts use for an element, instead of the size of its content. Negative sizes are ignored.
class SCRIPT LayoutElement : public Component {
public:
    SCRIPT bool ignoresLayout = false;
    SCRIPT float preferredWidth = -1;
    SCRIPT float preferredHeight = -1;
    /// How much of the remaining space the element gets, relative to the other elements.
    SCRIPT float flexibleWidth = 0;
    SCRIPT float flexibleHeight = 0;
};

/// The base class of components that arrange the child elements of their object.
class SCRIPT Layout : public Component, public Sized {
public:
    Vector4 padding;  ///< in canvas units: left, bottom, right, top
    /// Where the children are placed if there is space left: (0, 0) is the lower left corner, and (1, 1) the upper
    /// right one.
    Vector2 alignment{0, 1};

    /// Applies the layout components of this object: it resizes the object's own element, then arranges the children.
    static void Apply(const SceneObject& object);
    /// Returns the preferred size of an element. Without a preferred width or height, it returns the current one.
    static Vector2 GetPreferredSize(const SceneObject& element);
    /// Returns how often layouts have resized an element since the program started. Used to find out whether a layout
    /// is complete.
    static int get_resizeCount();

protected:
    virtual void ArrangeChildren(Rectangle& own) = 0;
    /// Returns the child's rectangle, or null if the layout ignores the child.
    static Rectangle* GetLayoutChild(const SceneObject& child);
    int CountLayoutChildren() const;
    /// Sets the size of a child, and the position of its lower left corner relative to that of the parent.
    static void PlaceChild(Rectangle& child, Vector2 place, Vector2 size);
};

/// Arranges elements in a row or a column.
class SCRIPT LineLayout : public Layout {
public:
    SCRIPT float spacing = 0;
    bool controlsWidth = false;  ///< resizes children to their preferred width, and to a share of the remaining width
    bool controlsHeight = false;
    bool expandsWidth = false;  ///< distributes the remaining width equally to all children
    bool expandsHeight = false;

    Vector2 get_preferredSize() const override;

protected:
    void ArrangeChildren(Rectangle& own) override;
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
    SCRIPT int constraintCount = 2;

    Vector2 get_preferredSize() const override;

protected:
    void ArrangeChildren(Rectangle& own) override;

private:
    int CountColumns(int count, float width) const;
};

/// Resizes its element to the preferred size of the content.
class SCRIPT ContentFitter : public Component {
public:
    SCRIPT bool fitsWidth = false;
    SCRIPT bool fitsHeight = true;
};

/// Resizes its element so that it keeps its aspect ratio.
class SCRIPT AspectFitter : public Component {
public:
    enum class Mode { WidthDecides, HeightDecides, InsideParent, AroundParent };

    Mode mode = Mode::InsideParent;
    SCRIPT float aspect = 1;  ///< width / height
};

}  // namespace brawl::engine
