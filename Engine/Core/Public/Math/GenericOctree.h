#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/BoxSphereBounds.h"

/** Box given by its center and half its size. Boxes that touch intersect. */
struct FBoxCenterAndExtent
{
	FVector Center;
	FVector Extent;

	FBoxCenterAndExtent() = default;
	FBoxCenterAndExtent(const FVector& center, const FVector& extent) : Center(center), Extent(extent) {}
	FBoxCenterAndExtent(const FBox& box) { box.GetCenterAndExtents(Center, Extent); }
	FBoxCenterAndExtent(const FBoxSphereBounds& bounds) : Center(bounds.Origin), Extent(bounds.BoxExtent) {}

	FBox GetBox() const { return FBox(Center - Extent, Center + Extent); }
	friend bool Intersect(const FBoxCenterAndExtent& a, const FBoxCenterAndExtent& b)
	{
		return FMath::Abs(a.Center.X - b.Center.X) <= a.Extent.X + b.Extent.X &&
			   FMath::Abs(a.Center.Y - b.Center.Y) <= a.Extent.Y + b.Extent.Y &&
			   FMath::Abs(a.Center.Z - b.Center.Z) <= a.Extent.Z + b.Extent.Z;
	}
};

/** Position of an element in an octree. Changes when the tree moves the element. The tree then calls SetElementId. */
class FOctreeElementId2
{
public:
	FOctreeElementId2() = default;

	bool IsValidId() const { return Node != INDEX_NONE; }
	friend bool operator==(FOctreeElementId2 a, FOctreeElementId2 b) { return a.Node == b.Node && a.Index == b.Index; }

private:
	template <typename ElementType, typename Semantics>
	friend class TOctree2;

	FOctreeElementId2(int32 node, int32 index) : Node(node), Index(index) {}

	int32 Node = INDEX_NONE;
	int32 Index = INDEX_NONE;
};

/**
 * Finds elements by their location. The octree is loose: the boxes of neighboring nodes overlap, so that a small element on a
 * border does not have to stay in a large node.
 *
 * `Semantics` defines how elements are handled:
 * - `MaxElementsPerLeaf`: a leaf with more elements is split
 * - `MinInclusiveElementsPerNode`: a node with fewer elements, including those below it, becomes a leaf again
 * - `MaxNodeDepth`
 * - `ElementAllocator`: allocator for the elements of one node
 * - `GetBoundingBox(element)`: called when the element is added, and again by each search
 * - `SetElementId(element, id)`: called whenever the id of an element changes. It may have the tree as its first parameter, for subclasses
 *   of the tree that know where the ids are stored.
 */
template <typename ElementType, typename Semantics>
class TOctree2
{
public:
	/** Creates a tree without bounds, which stores all elements in a single leaf. */
	TOctree2() : TOctree2(FVector::ZeroVector, 0.0) {}
	TOctree2(const FVector& origin, double extent) : RootBounds(origin, FVector(extent)), MinLeafExtent(extent)
	{
		for (int32 depth = 0; depth < Semantics::MaxNodeDepth; ++depth)
		{
			MinLeafExtent *= ChildSize;
		}
		Nodes.AddDefaulted();
	}

	int32 Num() const { return Nodes[0].NumInclusive; }
	bool IsValidElementId(FOctreeElementId2 id) const
	{
		return Nodes.IsValidIndex(id.Node) && Nodes[id.Node].Elements.IsValidIndex(id.Index);
	}
	const ElementType& GetElementById(FOctreeElementId2 id) const { return Nodes[id.Node].Elements[id.Index]; }
	ElementType& GetElementById(FOctreeElementId2 id) { return Nodes[id.Node].Elements[id.Index]; }

	void AddElement(const ElementType& element) { Add(0, RootBounds, element, Semantics::GetBoundingBox(element)); }

	void RemoveElement(FOctreeElementId2 id)
	{
		check(IsValidElementId(id));
		auto& elements = Nodes[id.Node].Elements;
		elements.RemoveAtSwap(id.Index);
		if (id.Index < elements.Num())
		{
			TellId(elements[id.Index], id);
		}

		int32 sparse = INDEX_NONE;
		for (int32 node = id.Node; node != INDEX_NONE; node = Nodes[node].Parent)
		{
			if (--Nodes[node].NumInclusive < Semantics::MinInclusiveElementsPerNode && !Nodes[node].IsLeaf())
			{
				sparse = node;
			}
		}
		if (sparse != INDEX_NONE)
		{
			Collapse(sparse);
		}
	}

	/** Calls the function for every element whose current bounding box intersects `box`. The function must not change the tree. */
	template <typename Function>
	void FindElementsWithBoundsTest(const FBoxCenterAndExtent& box, const Function& function) const
	{
		FindBelow(0, RootBounds, box, function);
	}

	/** Removes all elements. Does not call SetElementId. */
	void Destroy()
	{
		Nodes.Reset();
		FreeBlocks.Reset();
		Nodes.AddDefaulted();
	}

private:
	/** Size of a child node relative to its parent. More than one half, so that neighboring nodes overlap. */
	static constexpr double ChildSize = 17.0 / 32.0;

	struct FNode
	{
		int32 Parent = INDEX_NONE;
		/** Index of the first of eight children. INDEX_NONE for a leaf. */
		int32 FirstChild = INDEX_NONE;
		/** Number of elements in this node and below it. */
		int32 NumInclusive = 0;
		TArray<ElementType, typename Semantics::ElementAllocator> Elements;

		bool IsLeaf() const { return FirstChild == INDEX_NONE; }
	};

	/** Returns the bounds of child 0 to 7. Each bit of the index selects the upper half along one axis. */
	static FBoxCenterAndExtent GetChildBounds(const FBoxCenterAndExtent& parent, int32 child)
	{
		const FVector offset = parent.Extent * (1.0 - ChildSize);
		return FBoxCenterAndExtent(parent.Center + FVector(child & 1 ? offset.X : -offset.X, child & 2 ? offset.Y : -offset.Y,
													   child & 4 ? offset.Z : -offset.Z),
			parent.Extent * ChildSize);
	}
	static bool Contains(const FBoxCenterAndExtent& outer, const FBoxCenterAndExtent& inner)
	{
		return FMath::Abs(outer.Center.X - inner.Center.X) + inner.Extent.X <= outer.Extent.X &&
			   FMath::Abs(outer.Center.Y - inner.Center.Y) + inner.Extent.Y <= outer.Extent.Y &&
			   FMath::Abs(outer.Center.Z - inner.Center.Z) + inner.Extent.Z <= outer.Extent.Z;
	}

	void TellId(const ElementType& element, FOctreeElementId2 id)
	{
		if constexpr (requires { Semantics::SetElementId(*this, element, id); })
		{
			Semantics::SetElementId(*this, element, id);
		}
		else
		{
			Semantics::SetElementId(element, id);
		}
	}
	void AddHere(int32 node, const ElementType& element)
	{
		const int32 index = Nodes[node].Elements.Add(element);
		TellId(element, FOctreeElementId2(node, index));
	}

	void Add(int32 node, FBoxCenterAndExtent bounds, const ElementType& element, const FBoxCenterAndExtent& box)
	{
		for (;;)
		{
			++Nodes[node].NumInclusive;
			if (Nodes[node].IsLeaf())
			{
				if (Nodes[node].Elements.Num() < Semantics::MaxElementsPerLeaf || !(bounds.Extent.X > MinLeafExtent))
				{
					AddHere(node, element);
					return;
				}
				Split(node, bounds);
			}

			const int32 child = (box.Center.X > bounds.Center.X ? 1 : 0) | (box.Center.Y > bounds.Center.Y ? 2 : 0) |
								(box.Center.Z > bounds.Center.Z ? 4 : 0);
			const FBoxCenterAndExtent childBounds = GetChildBounds(bounds, child);
			if (!Contains(childBounds, box))
			{
				AddHere(node, element);
				return;
			}
			node = Nodes[node].FirstChild + child;
			bounds = childBounds;
		}
	}
	void Split(int32 node, const FBoxCenterAndExtent& bounds)
	{
		int32 firstChild;
		if (FreeBlocks.IsEmpty())
		{
			firstChild = Nodes.AddDefaulted(8);
		}
		else
		{
			firstChild = FreeBlocks.Pop(false);
		}
		for (int32 child = 0; child < 8; ++child)
		{
			Nodes[firstChild + child].Parent = node;
		}
		Nodes[node].FirstChild = firstChild;

		const auto elements = MoveTemp(Nodes[node].Elements);
		Nodes[node].NumInclusive -= elements.Num();
		for (const ElementType& element : elements)
		{
			Add(node, bounds, element, Semantics::GetBoundingBox(element));
		}
	}
	/** Turns a node into a leaf. Moves all elements of the nodes below it into this node. */
	void Collapse(int32 node)
	{
		const int32 firstChild = Exchange(Nodes[node].FirstChild, int32(INDEX_NONE));
		for (int32 child = firstChild; child < firstChild + 8; ++child)
		{
			if (!Nodes[child].IsLeaf())
			{
				Collapse(child);
			}
			const auto elements = MoveTemp(Nodes[child].Elements);
			Nodes[child].NumInclusive = 0;
			for (const ElementType& element : elements)
			{
				AddHere(node, element);
			}
		}
		FreeBlocks.Add(firstChild);
	}

	template <typename Function>
	void FindBelow(int32 index, const FBoxCenterAndExtent& bounds, const FBoxCenterAndExtent& box, const Function& function) const
	{
		const FNode& node = Nodes.GetData()[index];
		for (const ElementType& element : node.Elements)
		{
			if (Intersect(FBoxCenterAndExtent(Semantics::GetBoundingBox(element)), box))
			{
				function(element);
			}
		}
		if (!node.IsLeaf())
		{
			for (int32 child = 0; child < 8; ++child)
			{
				if (Nodes.GetData()[node.FirstChild + child].NumInclusive > 0)
				{
					const FBoxCenterAndExtent childBounds = GetChildBounds(bounds, child);
					if (Intersect(childBounds, box))
					{
						FindBelow(node.FirstChild + child, childBounds, box, function);
					}
				}
			}
		}
	}

	/** The root is the first node. Children are in blocks of eight. */
	TArray<FNode> Nodes;
	/** Indices of blocks in Nodes that are not in use. */
	TArray<int32> FreeBlocks;
	FBoxCenterAndExtent RootBounds;
	/** Leaves that are smaller than this are not split. */
	double MinLeafExtent;
};
