#include "UObject/NameTypes.h"

#include "Containers/Map.h"
#include "Containers/String.h"

#include <gtest/gtest.h>
#include <thread>

namespace
{
	// Created before main(), like the names of categories and tags.
	const FName GlobalName(TEXT("MadeBeforeMain_7"));
}

TEST(Name, SplitsNumbersOff)
{
	const struct
	{
		const TCHAR* Text;
		const TCHAR* Plain;
		uint32 Number;
	} cases[] = {
		{TEXT("SplineCollision_3"), TEXT("SplineCollision"), 4},
		{TEXT("Box_0"), TEXT("Box"), 1},
		{TEXT("Box_4294967294"), TEXT("Box"), 4294967295},
		{TEXT("Box_4294967295"), TEXT("Box_4294967295"), 0},
		{TEXT("Connection2"), TEXT("Connection2"), 0},
		{TEXT("Box_03"), TEXT("Box_03"), 0},
		{TEXT("Box_"), TEXT("Box_"), 0},
		{TEXT("_3"), TEXT("_3"), 0},
		{TEXT("3"), TEXT("3"), 0},
		{TEXT("A_1_2"), TEXT("A_1"), 3},
	};
	for (const auto& [text, plain, number] : cases)
	{
		const FName name(text);
		EXPECT_EQ(name.ToString(), text);
		EXPECT_EQ(name.GetNumber(), number);
		EXPECT_EQ(name, FName(plain, number));
	}
	EXPECT_EQ(FName(*FString::Printf(TEXT("%s_%d"), TEXT("splinecollision"), 3)), FName(TEXT("SplineCollision_3")));
	// A name may have any number, because some code stores a hash in it.
	EXPECT_EQ(FName(FName(TEXT("M_5")), 0xFFFFFFFF), FName(TEXT("M"), 0xFFFFFFFF));
}

TEST(Name, EmptyAndUnknownNamesAreNone)
{
	EXPECT_TRUE(FName().IsNone() && FName(TEXT("")).IsNone() && FName(TEXT("nOnE")).IsNone());
	EXPECT_EQ(FName().ToString(), TEXT("None"));
	EXPECT_EQ(FName(TEXT("zlib")), NAME_Zlib);
	EXPECT_EQ(FName(EName(257)).ToString(), TEXT("Zlib"));
	EXPECT_TRUE(FName(TEXT("Never seen before"), FNAME_Find).IsNone());
	EXPECT_EQ(FName(TEXT("madebeforemain_7"), FNAME_Find), GlobalName);
}

TEST(Name, ShowsTheFirstSpelling)
{
	const FName first(TEXT("FirstSpelling")), second(TEXT("firstSPELLING"));
	EXPECT_EQ(first, second);
	EXPECT_EQ(GetTypeHash(first), GetTypeHash(second));
	EXPECT_TRUE(second.ToString().Equals(TEXT("FirstSpelling")));
}

TEST(Name, SortsAsPrinted)
{
	TArray<FName> names = {TEXT("box_10"), TEXT("Crate"), TEXT("Box_9"), TEXT("box"), TEXT("Apple")};
	names.Sort([](const FName& a, const FName& b) { return a.LexicalLess(b); });
	EXPECT_EQ(FString::JoinBy(names, TEXT(" "), [](const FName& name) { return name.ToString(); }),
		TEXT("Apple box box_10 Box_9 Crate"));
}

TEST(Name, ConvertsToDisplayString)
{
	EXPECT_EQ(FName::NameToDisplayString(TEXT("SetDebugStartingPoint"), false), TEXT("Set Debug Starting Point"));
	EXPECT_TRUE(FName::NameToDisplayString(TEXT("bShowHTTPServer_again2"), true).Equals(TEXT("Show HTTP Server Again2")));
}

TEST(Name, IsEqualWhenCreatedOnDifferentThreads)
{
	constexpr int32 numThreads = 8, numNames = 20000;
	TArray<FName> names[numThreads];
	std::thread threads[numThreads];
	for (int32 thread = 0; thread < numThreads; ++thread)
	{
		threads[thread] = std::thread(
			[&mine = names[thread], thread]
			{
				for (int32 index = 0; index < numNames; ++index)
				{
					// All threads create the same names. Half of them are created in a different order.
					const int32 which = index % 2 ? index : (index + thread * 2000) % numNames;
					mine.SetNum(numNames);
					mine[which] = FName(*FString::Printf(thread % 2 ? TEXT("Thread%dTest") : TEXT("thread%dTEST"), which));
				}
			});
	}
	for (std::thread& thread : threads)
	{
		thread.join();
	}
	TMap<FName, int32> places;
	for (int32 index = 0; index < numNames; ++index)
	{
		ASSERT_EQ(names[0][index].ToString(), FString::Printf(TEXT("Thread%dTest"), index));
		for (const TArray<FName>& others : names)
		{
			ASSERT_EQ(others[index], names[0][index]);
		}
		places.Add(names[0][index], index);
	}
	EXPECT_EQ(places.Num(), numNames);
}
