#include "Containers/Array.h"

#include "Algo/TopologicalSort.h"
#include "Containers/ArrayView.h"
#include "Containers/BitArray.h"
#include "Containers/ScriptArray.h"
#include "Containers/String.h"
#include "FatalError.h"
#include "Tracked.h"

#include <algorithm>
#include <random>
#include <vector>

namespace
{
	int32 ValueOf(int32 element)
	{
		return element;
	}
	int32 ValueOf(const FTracked& element)
	{
		return element.Get();
	}

	template <typename T, typename Allocator>
	std::vector<int32> ValuesOf(const TArray<T, Allocator>& array)
	{
		std::vector<int32> values;
		for (const T& element : array)
		{
			values.push_back(ValueOf(element));
		}
		return values;
	}
}

template <typename ArrayType>
class Array : public testing::Test
{
};
using ArrayTypes = testing::Types<TArray<int32>, TArray<FTracked>, TArray<FTracked, TInlineAllocator<5>>,
	TArray<int32, TInlineAllocator<16>>, TArray64<int32>>;
TYPED_TEST_SUITE(Array, ArrayTypes);

/** Applies every operation that changes an array thousands of times in random order, and compares the result with a std::vector. */
TYPED_TEST(Array, DoesWhatAVectorWouldDo)
{
	using T = typename TypeParam::ElementType;
	std::mt19937 random(7);
	const auto below = [&random](int32 limit) { return int32(random() % limit); };
	{
		TypeParam array;
		std::vector<int32> model;
		for (int32 step = 0; step < 20000; ++step)
		{
			const int32 num = int32(model.size());
			const int32 value = below(10);
			const int32 place = below(num + 1);
			switch (below(num > 40 ? 16 : 11))
			{
			case 0:
				EXPECT_EQ(array.Add(value), num);
				model.push_back(value);
				break;
			case 1:
				array.Insert(T(value), place);
				model.insert(model.begin() + place, value);
				break;
			case 2:
				if (num)
				{
					// The argument refers to an element of the array, whose memory the call may replace.
					array.Add(array[place % num]);
					model.push_back(model[place % num]);
					array.Insert(array[num / 2], place);
					model.insert(model.begin() + place, int32(model[num / 2]));
				}
				break;
			case 3:
				if (num && num < 20)
				{
					array.Append(array);
					model.insert(model.end(), model.begin(), model.begin() + num);
				}
				break;
			case 4:
				if (num)
				{
					array.RemoveAt(place % num);
					model.erase(model.begin() + place % num);
				}
				break;
			case 5:
				if (num)
				{
					array.RemoveAtSwap(place % num);
					model[place % num] = model.back();
					model.pop_back();
				}
				break;
			case 6:
			{
				TypeParam copy = array;
				copy = static_cast<const TypeParam&>(copy);
				array = MoveTemp(copy);
				break;
			}
			case 7:
				if (num && num < 30)
				{
					array.SetNum(num + 3);
					model.resize(num + 3);
				}
				break;
			case 8:
				array.StableSort();
				std::sort(model.begin(), model.end());
				break;
			case 9:
				EXPECT_EQ(array.Find(T(value)), std::find(model.begin(), model.end(), value) == model.end()
													? INDEX_NONE
													: std::find(model.begin(), model.end(), value) - model.begin());
				break;
			case 10:
				if (num)
				{
					// The argument refers to one of the elements that are removed.
					const int32 doomed = model[place % num];
					EXPECT_EQ(array.Remove(array[place % num]), std::count(model.begin(), model.end(), doomed));
					std::erase(model, doomed);
				}
				break;
			case 11:
				array.RemoveAll([value](const T& element) { return ValueOf(element) <= value; });
				std::erase_if(model, [value](int32 element) { return element <= value; });
				break;
			case 12:
				array.RemoveAt(place / 2, num - place);
				model.erase(model.begin() + place / 2, model.begin() + place / 2 + num - place);
				break;
			case 13:
				array.SetNum(place, value & 1);
				model.resize(place);
				break;
			case 14:
				array.Reset();
				model.clear();
				break;
			case 15:
				array.Shrink();
				array.Sort([](const T& a, const T& b) { return b < a; });
				std::sort(model.rbegin(), model.rend());
				break;
			}
			ASSERT_EQ(ValuesOf(array), model) << "after step " << step;
		}
	}
	EXPECT_EQ(FTracked::NumAlive, 0);
}

/** The order of the remaining elements matters, because it is visible in lists and saved games. */
TEST(ArrayOrder, RemoveKeepsOrderAndSwapMovesLastElement)
{
	const auto isZero = [](int32 value) { return value == 0; };
	const TArray<int32> start{1, 0, 2, 0, 3};

	TArray<int32> array = start;
	EXPECT_EQ(array.RemoveAll(isZero), 2);
	EXPECT_EQ(array, (TArray<int32>{1, 2, 3}));
	array = start;
	EXPECT_EQ(array.RemoveAllSwap(isZero), 2);
	EXPECT_EQ(array, (TArray<int32>{1, 3, 2}));
	array = {0, 1, 0, 0};
	EXPECT_EQ(array.RemoveSwap(0), 3);
	EXPECT_EQ(array, (TArray<int32>{1}));
	array = start;
	EXPECT_EQ(array.RemoveSingle(0), 1);
	EXPECT_EQ(array, (TArray<int32>{1, 2, 0, 3}));
	array = start;
	EXPECT_EQ(array.RemoveSingleSwap(0), 1);
	EXPECT_EQ(array, (TArray<int32>{1, 3, 2, 0}));
	for (auto It = (array = start).CreateIterator(); It; ++It)
	{
		if (*It == 0)
		{
			It.RemoveCurrent();
		}
	}
	EXPECT_EQ(array, (TArray<int32>{1, 2, 3}));
}

TEST(ArrayOrder, HeapGivesTheSmallestFirst)
{
	TArray<int32> heap;
	for (const int32 value : {5, 3, 9, 1, 7, 3})
	{
		heap.HeapPush(value);
	}
	heap.HeapRemoveAt(heap.Find(7));
	TArray<int32> taken;
	while (!heap.IsEmpty())
	{
		heap.HeapPop(taken.AddDefaulted_GetRef());
	}
	EXPECT_EQ(taken, (TArray<int32>{1, 3, 3, 5, 9}));
}

/**
 * Callers sort with "less or equal" and with comparisons that form cycles. Sorting must not lose elements or access memory outside the
 * array.
 */
TEST(Sort, SurvivesPredicatesThatContradictThemselves)
{
	std::mt19937 random(3);
	const TArray<TFunction<bool(int32, int32)>> predicates{
		[](int32 a, int32 b) { return a <= b; },
		[](int32, int32) { return true; },
		[](int32 a, int32 b) { return (a + 1) % 3 == b % 3; },
		[&random](int32, int32) { return bool(random() & 1); },
	};
	for (const auto& predicate : predicates)
	{
		for (const int32 num : {2, 15, 16, 17, 100, 5000})
		{
			TArray<int32> array;
			for (int32 index = 0; index < num; ++index)
			{
				array.Add(int32(random() % 50));
			}
			TArray<int32> stable = array;
			TArray<int32> expected = array;
			expected.Sort();
			array.Sort(predicate);
			stable.StableSort(predicate);
			array.Sort();
			stable.Sort();
			EXPECT_EQ(array, expected);
			EXPECT_EQ(stable, expected);
		}
	}
}

TEST(Sort, SortsAnythingAndKeepsEqualsInOrderWhenAsked)
{
	std::mt19937 random(5);
	for (const int32 range : {1, 3, 1000000})
	{
		TArray<TPair<int32, int32>> array;
		for (int32 index = 0; index < 3000; ++index)
		{
			array.Emplace(random() % range, index);
		}
		TArray<TPair<int32, int32>> unstable = array;
		const auto byKey = [](const auto& a, const auto& b) { return a.Key < b.Key; };
		array.StableSort(byKey);
		EXPECT_TRUE(std::is_sorted(array.begin(), array.end()));
		unstable.Sort(byKey);
		EXPECT_TRUE(std::is_sorted(unstable.begin(), unstable.end(), byKey));
	}

	// Pointers are compared by the values that they point to.
	int32 values[] = {3, 1, 2};
	TArray<int32*> pointers{&values[0], &values[1], &values[2]};
	pointers.Sort([](int32 a, int32 b) { return a < b; });
	EXPECT_EQ(pointers, (TArray<int32*>{&values[1], &values[2], &values[0]}));
}

TEST(Sort, TopologicalOrderPutsDependenciesFirstAndBreaksCycles)
{
	// 1 and 2 depend on each other, 0 depends on 1, and 5 depends on all others. 9 is not part of the array.
	const TMap<int32, TArray<int32>> needs{{0, {1, 9}}, {1, {2}}, {2, {1, 3}}, {3, {}}, {4, {4}}, {5, {0, 1, 2, 3, 4}}};
	const auto getNeeds = [&needs](int32 element) { return needs[element]; };
	TArray<int32> order{5, 0, 1, 2, 3, 4};
	EXPECT_FALSE(Algo::KahnTopologicalSort(order, getNeeds));
	EXPECT_EQ(order, (TArray<int32>{5, 0, 1, 2, 3, 4}));
	EXPECT_TRUE(Algo::KahnTopologicalSort(order, getNeeds, ETopologicalSort::AllowCycles));
	EXPECT_EQ(order, (TArray<int32>{3, 2, 1, 0, 4, 5}));
}

TEST(ArrayFailures, BadIndicesAndCountsAreFatal)
{
	TArray<int32> array{1, 2, 3};
	EXPECT_FATAL(array[3], "Index 3 is outside an array of 3");
	EXPECT_FATAL(array[-1], "Index -1");
	EXPECT_FATAL(array.RemoveAt(2, 2), "outside");
	EXPECT_FATAL(array.Insert(1, 4), "outside");
	EXPECT_FATAL(array.SetNum(-1), "outside");
	EXPECT_FATAL(array.AddUninitialized(TNumericLimits<int32>::Max()), "cannot hold");
	EXPECT_FATAL(TArray<int32>().Pop(), "outside");
	EXPECT_EQ(array, (TArray<int32>{1, 2, 3}));

	// If the predicate throws, the array is still valid.
	TArray<FTracked> tracked{1, 2, 3, 4, 5};
	EXPECT_FATAL(tracked.RemoveAll(
					 [](const FTracked& element)
					 {
						 check(element.Get() != 4);
						 return element.Get() % 2 == 1;
					 }),
		"element.Get() != 4");
	EXPECT_EQ(ValuesOf(tracked), (std::vector<int32>{2, 4, 5}));
}

/** Reflection code changes arrays without knowing their element type. */
TEST(ScriptArray, WorksOnArraysOfAnyType)
{
	TArray<FString> names{TEXT("a"), TEXT("b"), TEXT("d")};
	FScriptArray& script = reinterpret_cast<FScriptArray&>(names);
	ASSERT_EQ(script.Num(), 3);
	script.Insert(2, 1, sizeof(FString), alignof(FString));
	new (&names[2]) FString(TEXT("c"));
	names[0].~FString();
	script.Remove(0, 1, sizeof(FString), alignof(FString));
	EXPECT_EQ(names, (TArray<FString>{TEXT("b"), TEXT("c"), TEXT("d")}));
	names.Empty();
	ASSERT_EQ(script.Add(1, sizeof(FString), alignof(FString)), 0);
	new (script.GetData()) FString(TEXT("e"));
	EXPECT_EQ(names, (TArray<FString>{TEXT("e")}));
}

TEST(BitArray, SetsAndFindsBitsAcrossWordBoundaries)
{
	std::mt19937 random(9);
	TBitArray<> bits;
	std::vector<bool> model;
	for (int32 step = 0; step < 3000; ++step)
	{
		const bool value = random() & 1;
		const int32 first = int32(random() % (model.size() + 1));
		const int32 count = int32(random() % (model.size() - first + 1));
		if (step % 10 == 0)
		{
			const int32 num = int32(random() % 150);
			bits.SetNum(num, value);
			model.resize(num, value);
			continue;
		}
		bits.SetRange(first, count, value);
		std::fill_n(model.begin() + first, count, value);

		TArray<int32> set;
		for (TConstSetBitIterator It(bits); It; ++It)
		{
			set.Add(It.GetIndex());
			ASSERT_TRUE(model[It.GetIndex()]);
		}
		ASSERT_EQ(set.Num(), std::count(model.begin(), model.end(), true));
		const auto firstClear = std::find(model.begin(), model.end(), false);
		ASSERT_EQ(bits.Find(false), firstClear == model.end() ? INDEX_NONE : firstClear - model.begin());
	}
}

TEST(ArrayView, SlicesAnyArrayAndChecksBounds)
{
	const auto sum = [](TConstArrayView<int32> view)
	{
		int32 result = 0;
		for (const int32 value : view)
		{
			result += value;
		}
		return result;
	};
	const TArray<int32, TInlineAllocator<4>> array{1, 2, 3, 4};
	int32 plain[] = {5, 6};
	EXPECT_EQ(sum(array), 10);
	EXPECT_EQ(sum(plain), 11);
	EXPECT_EQ(sum({7, 8}), 15);
	const TConstArrayView<int32> view = array;
	EXPECT_EQ(sum(view.Slice(1, 2)), 5);
	EXPECT_EQ(sum(view.Right(9)), 10);
	EXPECT_EQ(sum(view.LeftChop(3)), 1);
	EXPECT_FATAL(view.Slice(3, 2), "count <= Count - index");
	EXPECT_FATAL(view[4], "outside");
}
