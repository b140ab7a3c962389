#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Templates/UniquePtr.h"

#include <emmintrin.h>

/**
 * Finds bodies by their bounds.
 *
 * The tree is a balanced binary tree of boxes. The time for adding, moving and searching is about proportional to the logarithm of the
 * number of bodies. One thread may change the tree while no other thread searches it. Any number of threads may search at the same time.
 * Bodies are identified by small integers.
 */
class FBodyTree
{
public:
	FBodyTree();

	/** Adds a body. `isMovable` cannot be changed later. */
	void Add(int32 body, const FBox& bounds, bool isMovable);
	void Remove(int32 body);
	void Move(int32 body, const FBox& bounds);
	int32 GetHeight() const { return Nodes[0].Height; }

	/** Calls the function with each body that may touch the box, until the function returns false. */
	template <typename Function>
	void ForEachIn(const FBox& box, bool onlyMovable, Function function) const;
	/**
	 * Calls the function with each body that the box may hit when it moves by `way`. The function can lower `limit` (0 to 1) to shorten the
	 * movement.
	 */
	template <typename Function>
	void ForEachOnWay(const FBox& start, const FVector& way, double& limit, Function function) const;

private:
	/**
	 * Stores the bounds of both children, so that one cache line is enough to test them.
	 *
	 * Maximums are negated, so that the same comparison tests minimums and maximums.
	 */
	struct alignas(64) FNode
	{
		float MinX[2], MinY[2], MinZ[2], NegatedMaxX[2], NegatedMaxY[2], NegatedMaxZ[2];
		/** For each child: the index of a node, the bitwise complement (~) of a body's index, or Nothing. */
		int32 Children[2];
		int32 Parent;
		int16 Height;
		bool HasMovable[2];
	};
	static_assert(sizeof(FNode) == 64);

	/** Bounds of a body or node. Rounded outward to floats, so that they always contain the body. */
	struct FBounds
	{
		float Min[3], NegatedMax[3];
		/** True if at least one body in these bounds is movable. */
		bool HasMovable;

		float GetArea() const;
		FBounds operator+(const FBounds& other) const;
	};
	/** Bounds that touch no box. Adding these bounds to other bounds has no effect. */
	static const FBounds Empty;

	static constexpr int32 Nothing = INT32_MIN;
	static bool IsNode(int32 child) { return child >= 0; }
	/** Maximum height of the tree. A balanced tree never reaches it. */
	static constexpr int32 MaxHeight = 128;

	static FBounds Round(const FBox& box);
	static FBounds GetBounds(const FNode& node, int32 side);
	static FBounds GetBounds(const FNode& node) { return GetBounds(node, 0) + GetBounds(node, 1); }
	int32 GetHeight(int32 child) const { return IsNode(child) ? Nodes[child].Height : 0; }
	void SetChild(int32 node, int32 side, int32 child, const FBounds& bounds);
	int32 AllocateNode();
	void FreeNode(int32 node);
	void Refit(int32 node);
	void Rotate(int32 node);
	void Exchange(int32 node, int32 side, int32 niece);

	/** Nodes never move in memory, so that adding one to a large tree is fast. */
	class FNodes
	{
	public:
		FORCEINLINE FNode& operator[](int32 node) { return Blocks.GetData()[node >> BlockBits][node & BlockMask]; }
		FORCEINLINE const FNode& operator[](int32 node) const { return Blocks.GetData()[node >> BlockBits][node & BlockMask]; }
		int32 Add()
		{
			if ((Count & BlockMask) == 0)
			{
				Blocks.Emplace(new FNode[BlockMask + 1]);
			}
			return Count++;
		}

	private:
		static constexpr int32 BlockBits = 8;
		static constexpr int32 BlockMask = (1 << BlockBits) - 1;

		TArray<TUniquePtr<FNode[]>> Blocks;
		int32 Count = 0;
	};
	FNodes Nodes;
	/** Position of each body in the tree: index of the node * 2 + index in FNode::Children. */
	TArray<int32> Places;
	int32 FirstFree = INDEX_NONE;
};

template <typename Function>
void FBodyTree::ForEachIn(const FBox& box, bool onlyMovable, Function function) const
{
	const FBounds bounds = Round(box);
	const __m128 limits[3] = {
		_mm_setr_ps(-bounds.NegatedMax[0], -bounds.NegatedMax[0], -bounds.NegatedMax[1], -bounds.NegatedMax[1]),
		_mm_setr_ps(-bounds.NegatedMax[2], -bounds.NegatedMax[2], -bounds.Min[0], -bounds.Min[0]),
		_mm_setr_ps(-bounds.Min[1], -bounds.Min[1], -bounds.Min[2], -bounds.Min[2])};
	int32 stack[MaxHeight];
	int32 count = 0;
	int32 current = 0;
	while (true)
	{
		const FNode& node = Nodes[current];
		const __m128 met = _mm_and_ps(
			_mm_and_ps(_mm_cmple_ps(_mm_load_ps(node.MinX), limits[0]), _mm_cmple_ps(_mm_load_ps(node.MinZ), limits[1])),
			_mm_cmple_ps(_mm_load_ps(node.NegatedMaxY), limits[2]));
		const int32 mask = _mm_movemask_ps(met);
		const int32 both = mask & mask >> 2;
		int32 next = Nothing;
		for (int32 side = 0; side < 2; ++side)
		{
			if ((both & 1 << side) != 0 && (!onlyMovable || node.HasMovable[side]))
			{
				const int32 child = node.Children[side];
				if (!IsNode(child))
				{
					if (!function(~child))
					{
						return;
					}
				}
				else if (next == Nothing)
				{
					next = child;
				}
				else
				{
					stack[count++] = child;
				}
			}
		}
		if (next == Nothing)
		{
			if (count == 0)
			{
				return;
			}
			next = stack[--count];
		}
		current = next;
	}
}

template <typename Function>
void FBodyTree::ForEachOnWay(const FBox& start, const FVector& way, double& limit, Function function) const
{
	// Traces only the center of the box, against bounds that are enlarged by its extent.
	const FVector center = start.GetCenter();
	const FVector extent = start.GetExtent();
	__m128d from[3], to[3], inverse[3];
	for (int32 axis = 0; axis < 3; ++axis)
	{
		from[axis] = _mm_set1_pd(center[axis] + extent[axis]);
		to[axis] = _mm_set1_pd(center[axis] - extent[axis]);
		// Uses a very large number instead of infinity, because 0 times infinity is not a number.
		inverse[axis] = _mm_set1_pd(FMath::Abs(way[axis]) > 1e-200 ? 1 / way[axis] : 1e200);
	}

	struct FVisit
	{
		double Enter;
		int32 Node;
	};
	FVisit stack[MaxHeight];
	int32 count = 0;
	int32 current = 0;
	while (true)
	{
		const FNode& node = Nodes[current];
		const float* const bounds[3][2] = {
			{node.MinX, node.NegatedMaxX}, {node.MinY, node.NegatedMaxY}, {node.MinZ, node.NegatedMaxZ}};
		__m128d enter = _mm_setzero_pd();
		__m128d leave = _mm_set1_pd(limit);
		for (int32 axis = 0; axis < 3; ++axis)
		{
			const __m128d min = _mm_cvtps_pd(_mm_castpd_ps(_mm_load_sd(reinterpret_cast<const double*>(bounds[axis][0]))));
			const __m128d negatedMax = _mm_cvtps_pd(_mm_castpd_ps(_mm_load_sd(reinterpret_cast<const double*>(bounds[axis][1]))));
			const __m128d toMin = _mm_mul_pd(_mm_sub_pd(min, from[axis]), inverse[axis]);
			const __m128d toMax = _mm_mul_pd(_mm_sub_pd(_mm_sub_pd(_mm_setzero_pd(), negatedMax), to[axis]), inverse[axis]);
			enter = _mm_max_pd(enter, _mm_min_pd(toMin, toMax));
			leave = _mm_min_pd(leave, _mm_max_pd(toMin, toMax));
		}
		const int32 met = _mm_movemask_pd(_mm_cmple_pd(enter, leave));
		double enters[2];
		_mm_storeu_pd(enters, enter);
		FVisit next = {0, Nothing};
		const int32 nearer = enters[1] < enters[0] ? 1 : 0;
		for (const int32 side : {nearer, 1 - nearer})
		{
			if ((met & 1 << side) != 0)
			{
				const int32 child = node.Children[side];
				if (!IsNode(child))
				{
					// The root may have fewer than two children. A missing child is Nothing.
					if (child != Nothing)
					{
						function(~child);
					}
				}
				else if (next.Node == Nothing)
				{
					next = {enters[side], child};
				}
				else
				{
					stack[count++] = {enters[side], child};
				}
			}
		}
		while (next.Node == Nothing || next.Enter > limit)
		{
			if (count == 0)
			{
				return;
			}
			next = stack[--count];
		}
		current = next.Node;
	}
}
