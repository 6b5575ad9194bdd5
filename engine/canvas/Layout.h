#pragma once
#include "engine/canvas/Graphic.h"

namespace brawl::engine {

/// Sizes that an element asks for, before those that its content gives. Negative: no wish.
class SCRIPT LayoutElement : public Component {
public:
    SCRIPT bool ignoresLayout = false;
    SCRIPT float preferredWidth = -1;
    SCRIPT float preferredHeight = -1;
    SCRIPT float flexibleWidth = 0;  ///< share of the room that is left over
    SCRIPT float flexibleHeight = 0;
};

/// Places the children of its object in a common order.
class SCRIPT Layout : public Component, public Sized {
public:
    Vector4 padding;  ///< left, lower, right, upper
    /// Where the children stand together when there is room left, in fractions from the lower left corner.
    Vector2 alignment{0, 1};

    /// Fits and orders what this object carries.
    static void Apply(const SceneObject& object);
    /// What an element wants; its present size where it has no wish.
    static Vector2 PreferredSizeOf(const SceneObject& element);
    /// How many elements got another size since the start.
    static int get_changes();

protected:
    virtual void Place(Rectangle& own) = 0;
    /// The child's rectangle when it takes part.
    static Rectangle* Member(const SceneObject& child);
    int CountMembers() const;
    /// `place` is the child's lower left corner from the parent's.
    static void Put(Rectangle& child, Vector2 place, Vector2 size);
};

/// One after another.
class SCRIPT LineLayout : public Layout {
public:
    SCRIPT float spacing = 0;
    bool controlsWidth = false;  ///< children get the size they want, and a share of what is left over
    bool controlsHeight = false;
    bool expandsWidth = false;  ///< all share what is left over
    bool expandsHeight = false;

    Vector2 get_preferredSize() const override;

protected:
    void Place(Rectangle& own) override;
    virtual bool IsHorizontal() const = 0;
};

/// From left to right.
class SCRIPT HorizontalLayout : public LineLayout {
protected:
    bool IsHorizontal() const override { return true; }
};

/// From top to bottom.
class SCRIPT VerticalLayout : public LineLayout {
protected:
    bool IsHorizontal() const override { return false; }
};

/// In rows from the upper left corner.
class SCRIPT GridLayout : public Layout {
public:
    enum class Constraint { Flexible, FixedColumnCount, FixedRowCount };

    SCRIPT Vector2 cellSize{100, 100};
    SCRIPT Vector2 spacing;
    SCRIPT Constraint constraint = Constraint::Flexible;  ///< Flexible: as many columns as fit
    SCRIPT int constraintCount = 2;

    Vector2 get_preferredSize() const override;

protected:
    void Place(Rectangle& own) override;

private:
    int CountColumns(int count, float width) const;
};

/// Gives its element the size that the content wants.
class SCRIPT ContentFitter : public Component {
public:
    SCRIPT bool fitsWidth = false;
    SCRIPT bool fitsHeight = true;
};

/// Keeps the proportions of its element.
class SCRIPT AspectFitter : public Component {
public:
    enum class Mode { WidthDecides, HeightDecides, InsideParent, AroundParent };

    Mode mode = Mode::InsideParent;
    SCRIPT float aspect = 1;  ///< width / height
};

}  // namespace brawl::engine
