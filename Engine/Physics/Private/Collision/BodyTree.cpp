#include "Collision/BodyTree.h"

namespace
{
	/**
	 * Maximum difference between the heights of two children. A larger difference than usual is allowed, because unbalanced trees can have
	 * smaller boxes.
	 */
	constexpr int32 MaxSlant = 4;
	/**
	 * Distance by which the stored boxes of movable bodies are enlarged, in cm. The tree is updated only when a body leaves its enlarged
	 * box.
	 */
	constexpr double Room = 30;

	float RoundDown(double value)
	{
		const float rounded = float(value);
		return double(rounded) > value ? __builtin_nextafterf(rounded, -__builtin_inff()) : rounded;
	}
}

const FBodyTree::FBounds FBodyTree::Empty = {
	{__builtin_inff(), __builtin_inff(), __builtin_inff()}, {__builtin_inff(), __builtin_inff(), __builtin_inff()}, false};

FBodyTree::FBodyTree()
{
	AllocateNode();
	Nodes[0].Parent = INDEX_NONE;
}

float FBodyTree::FBounds::GetArea() const
{
	const float x = -NegatedMax[0] - Min[0];
	const float y = -NegatedMax[1] - Min[1];
	const float z = -NegatedMax[2] - Min[2];
	return x * y + y * z + z * x;
}

FBodyTree::FBounds FBodyTree::FBounds::operator+(const FBounds& other) const
{
	FBounds both;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		both.Min[axis] = FMath::Min(Min[axis], other.Min[axis]);
		both.NegatedMax[axis] = FMath::Min(NegatedMax[axis], other.NegatedMax[axis]);
	}
	both.HasMovable = HasMovable | other.HasMovable;
	return both;
}

FBodyTree::FBounds FBodyTree::Round(const FBox& box)
{
	FBounds bounds = Empty;
	// If the box contains NaN, returns empty bounds. Otherwise NaN would spread to the bounds of all nodes above the body.
	if (!box.Min.ContainsNaN() && !box.Max.ContainsNaN())
	{
		for (int32 axis = 0; axis < 3; ++axis)
		{
			bounds.Min[axis] = RoundDown(box.Min[axis]);
			bounds.NegatedMax[axis] = RoundDown(-box.Max[axis]);
		}
	}
	return bounds;
}

FBodyTree::FBounds FBodyTree::GetBounds(const FNode& node, int32 side)
{
	return {{node.MinX[side], node.MinY[side], node.MinZ[side]},
		{node.NegatedMaxX[side], node.NegatedMaxY[side], node.NegatedMaxZ[side]}, node.HasMovable[side]};
}

int32 FBodyTree::AllocateNode()
{
	int32 node = FirstFree;
	if (node == INDEX_NONE)
	{
		node = Nodes.Add();
	}
	else
	{
		FirstFree = Nodes[node].Parent;
	}
	SetChild(node, 0, Nothing, Empty);
	SetChild(node, 1, Nothing, Empty);
	Nodes[node].Height = 1;
	return node;
}

void FBodyTree::FreeNode(int32 node)
{
	Nodes[node].Parent = FirstFree;
	FirstFree = node;
}

void FBodyTree::SetChild(int32 node, int32 side, int32 child, const FBounds& bounds)
{
	FNode& parent = Nodes[node];
	parent.Children[side] = child;
	parent.MinX[side] = bounds.Min[0];
	parent.MinY[side] = bounds.Min[1];
	parent.MinZ[side] = bounds.Min[2];
	parent.NegatedMaxX[side] = bounds.NegatedMax[0];
	parent.NegatedMaxY[side] = bounds.NegatedMax[1];
	parent.NegatedMaxZ[side] = bounds.NegatedMax[2];
	parent.HasMovable[side] = bounds.HasMovable;
	if (IsNode(child))
	{
		Nodes[child].Parent = node;
	}
	else if (child != Nothing)
	{
		Places[~child] = node * 2 + side;
	}
}

void FBodyTree::Add(int32 body, const FBox& box, bool isMovable)
{
	if (body >= Places.Num())
	{
		Places.SetNum(body + 1);
	}
	FBounds bounds = Round(box);
	bounds.HasMovable = isMovable;
	for (int32 side = 0; side < 2; ++side)
	{
		if (Nodes[0].Children[side] == Nothing)
		{
			SetChild(0, side, ~body, bounds);
			return;
		}
	}

	// Searches for the position at which the boxes in the tree grow least, by area.
	int32 node = 0;
	int32 side;
	while (true)
	{
		float cost[2];
		float pairCost[2];
		for (side = 0; side < 2; ++side)
		{
			const FBounds child = GetBounds(Nodes[node], side);
			pairCost[side] = (child + bounds).GetArea();
			cost[side] = pairCost[side] - (IsNode(Nodes[node].Children[side]) ? child.GetArea() : 0);
		}
		side = cost[1] < cost[0] ? 1 : 0;
		const int32 child = Nodes[node].Children[side];
		if (!IsNode(child))
		{
			break;
		}
		// Stops here if that enlarges the boxes of the tree less than going deeper.
		const FNode& below = Nodes[child];
		const float first =
			(GetBounds(below, 0) + bounds).GetArea() - (IsNode(below.Children[0]) ? GetBounds(below, 0).GetArea() : 0);
		const float second =
			(GetBounds(below, 1) + bounds).GetArea() - (IsNode(below.Children[1]) ? GetBounds(below, 1).GetArea() : 0);
		if (pairCost[side] < cost[side] + FMath::Min(first, second))
		{
			break;
		}
		node = child;
	}

	const int32 sibling = Nodes[node].Children[side];
	const FBounds siblingBounds = GetBounds(Nodes[node], side);
	const int32 pair = AllocateNode();
	SetChild(pair, 0, sibling, siblingBounds);
	SetChild(pair, 1, ~body, bounds);
	SetChild(node, side, pair, siblingBounds + bounds);
	Refit(pair);
}

void FBodyTree::Remove(int32 body)
{
	const int32 node = Places[body] / 2;
	const int32 side = Places[body] % 2;
	const int32 sibling = Nodes[node].Children[1 - side];
	const FBounds siblingBounds = GetBounds(Nodes[node], 1 - side);
	if (node != 0)
	{
		const int32 parent = Nodes[node].Parent;
		SetChild(parent, Nodes[parent].Children[0] == node ? 0 : 1, sibling, siblingBounds);
		FreeNode(node);
		Refit(parent);
	}
	else if (IsNode(sibling))
	{
		// The root always has the index 0, so it takes over the remaining node's children.
		const FNode below = Nodes[sibling];
		SetChild(0, 0, below.Children[0], GetBounds(below, 0));
		SetChild(0, 1, below.Children[1], GetBounds(below, 1));
		Nodes[0].Height = below.Height;
		FreeNode(sibling);
	}
	else
	{
		SetChild(0, side, Nothing, Empty);
	}
}

void FBodyTree::Move(int32 body, const FBox& bounds)
{
	const FBounds wanted = Round(bounds);
	const FBounds known = GetBounds(Nodes[Places[body] / 2], Places[body] % 2);
	bool fits = wanted.Min[0] != Empty.Min[0];
	for (int32 axis = 0; axis < 3; ++axis)
	{
		fits &= known.Min[axis] <= wanted.Min[axis] && known.NegatedMax[axis] <= wanted.NegatedMax[axis];
	}
	if (!fits)
	{
		Remove(body);
		Add(body, bounds.ExpandBy(Room), known.HasMovable);
	}
}

/** Updates heights and bounds from a node up to the root. Also rotates the nodes, to improve the tree. */
void FBodyTree::Refit(int32 node)
{
	while (true)
	{
		Rotate(node);
		FNode& current = Nodes[node];
		current.Height = int16(1 + FMath::Max(GetHeight(current.Children[0]), GetHeight(current.Children[1])));
		const int32 parent = current.Parent;
		if (parent == INDEX_NONE)
		{
			check(current.Height < MaxHeight);
			return;
		}
		SetChild(parent, Nodes[parent].Children[0] == node ? 0 : 1, node, GetBounds(current));
		node = parent;
	}
}

/** Exchanges a child of the node with a grandchild on the other side, if this improves the tree. */
void FBodyTree::Rotate(int32 node)
{
	const int32 heights[2] = {GetHeight(Nodes[node].Children[0]), GetHeight(Nodes[node].Children[1])};
	const int32 high = heights[1] > heights[0] ? 1 : 0;
	if (heights[high] - heights[1 - high] > MaxSlant)
	{
		const FNode& sibling = Nodes[Nodes[node].Children[high]];
		Exchange(node, 1 - high, GetHeight(sibling.Children[1]) > GetHeight(sibling.Children[0]) ? 1 : 0);
		return;
	}

	float best = 0;
	int32 bestSide = 0;
	int32 bestNiece = 0;
	for (int32 side = 0; side < 2; ++side)
	{
		const int32 siblingIndex = Nodes[node].Children[1 - side];
		if (!IsNode(siblingIndex))
		{
			continue;
		}
		const FBounds child = GetBounds(Nodes[node], side);
		const FNode& sibling = Nodes[siblingIndex];
		const float area = GetBounds(sibling).GetArea();
		for (int32 niece = 0; niece < 2; ++niece)
		{
			// `niece` is the index of one of the sibling's two children. Tests whether to exchange this niece with `child`.
			const float saved = area - (child + GetBounds(sibling, 1 - niece)).GetArea();
			const int32 otherHeight = GetHeight(sibling.Children[1 - niece]);
			const int32 slant = FMath::Abs(heights[side] - otherHeight);
			const int32 above = FMath::Abs(1 + FMath::Max(heights[side], otherHeight) - GetHeight(sibling.Children[niece]));
			if (saved > best && slant <= MaxSlant && above <= MaxSlant)
			{
				best = saved;
				bestSide = side;
				bestNiece = niece;
			}
		}
	}
	if (best > 0)
	{
		Exchange(node, bestSide, bestNiece);
	}
}

/** Exchanges child `side` of the node with child `niece` of its sibling. */
void FBodyTree::Exchange(int32 node, int32 side, int32 niece)
{
	const int32 sibling = Nodes[node].Children[1 - side];
	const int32 child = Nodes[node].Children[side];
	const FBounds childBounds = GetBounds(Nodes[node], side);
	SetChild(node, side, Nodes[sibling].Children[niece], GetBounds(Nodes[sibling], niece));
	SetChild(sibling, niece, child, childBounds);
	FNode& changed = Nodes[sibling];
	changed.Height = int16(1 + FMath::Max(GetHeight(changed.Children[0]), GetHeight(changed.Children[1])));
	SetChild(node, 1 - side, sibling, GetBounds(changed));
}
