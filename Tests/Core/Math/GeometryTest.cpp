#include "Math/Box.h"
#include "Math/Color.h"
#include "Math/Interval.h"
#include "Math/Plane.h"
#include "Math/Range.h"
#include "Math/Transform.h"

#include "Containers/String.h"

#include <gtest/gtest.h>

TEST(Boxes, StartEmptyAndGrow)
{
	FBox box;
	box += FBox();
	EXPECT_FALSE(box.IsValid);
	EXPECT_EQ(box.GetSize(), FVector::ZeroVector);
	EXPECT_FALSE(box.TransformBy(FTransform(FVector(1, 1, 1))).IsValid);
	box += FVector(5, 5, 5);
	box += FBox(FVector(6, 0, 5), FVector(7, 1, 5));
	EXPECT_EQ(box, FBox(FVector(5, 0, 5), FVector(7, 5, 5)));

	const FBox turned = FBox(FVector(-1, -2, 0), FVector(1, 2, 3)).TransformBy(FTransform(FRotator(0, 90, 0), FVector(10, 0, 0)));
	EXPECT_TRUE(turned.Equals(FBox(FVector(8, -1, 0), FVector(12, 1, 3)), 1e-9));
	EXPECT_TRUE(turned.IsInsideOrOn(turned.Min));
	EXPECT_FALSE(turned.IsInside(turned.Min));
}

TEST(Lines, IntersectBoxesAndPlanes)
{
	const FBox box(FVector(-10, -10, -10), FVector(10, 10, 10));
	struct FCase
	{
		FVector Start, End;
		double Extent;
		bool Hits;
		float Time;
		FVector Normal;
	};
	const FCase cases[] = {
		{{-30, 0, 0}, {10, 0, 0}, 0, true, 0.5f, {-1, 0, 0}},
		{{-30, 0, 0}, {10, 0, 0}, 10, true, 0.25f, {-1, 0, 0}},
		{{0, 0, 40}, {0, 0, -40}, 0, true, 0.375f, {0, 0, 1}},
		{{1, 2, 3}, {100, 0, 0}, 0, true, 0.f, {0, 0, 1}},
		{{1, 2, 3}, {1, 2, 3}, 0, true, 0.f, {0, 0, 1}},
		{{-30, 10.5, 0}, {30, 10.5, 0}, 0, false},
		{{-30, 10, 0}, {30, 10, 0}, 0, true, 1 / 3.f, {-1, 0, 0}},
		{{-30, 0, 0}, {-11, 0, 0}, 0, false},
		{{30, 0, 0}, {60, 0, 0}, 0, false},
	};
	for (const FCase& c : cases)
	{
		SCOPED_TRACE(&c - cases);
		FVector location, normal;
		float time = -1.f;
		ASSERT_EQ(FMath::LineExtentBoxIntersection(box, c.Start, c.End, FVector(c.Extent), location, normal, time), c.Hits);
		if (c.Hits)
		{
			EXPECT_EQ(time, c.Time);
			EXPECT_EQ(normal, c.Normal);
			EXPECT_TRUE(location.Equals(c.Start + (c.End - c.Start) * c.Time));
		}
		if (c.Extent == 0)
		{
			EXPECT_EQ(FMath::LineBoxIntersection(box, c.Start, c.End, c.End - c.Start), c.Hits);
		}
	}

	const FPlane ground(FVector(0, 0, 5), FVector::UpVector);
	FVector point;
	EXPECT_TRUE(FMath::SegmentPlaneIntersection({0, 0, 10}, {10, 0, 0}, ground, point));
	EXPECT_EQ(point, FVector(5, 0, 5));
	EXPECT_FALSE(FMath::SegmentPlaneIntersection({0, 0, 10}, {0, 0, 6}, ground, point));
	EXPECT_FALSE(FMath::SegmentPlaneIntersection({0, 0, 5}, {10, 0, 5}, ground, point));
	EXPECT_EQ(FMath::PointDistToLine({5, 3, 4}, {10, 0, 0}, {-100, 0, 0}), 5);
	EXPECT_EQ(FMath::ClosestPointOnSegment({5, 3, 4}, {0, 0, 0}, {4, 0, 0}), FVector(4, 0, 0));
}

TEST(Ranges, DistinguishEmptyFromUnbounded)
{
	const FFloatInterval none;
	EXPECT_EQ(none.Interpolate(0.5f), 0.f);
	EXPECT_EQ(FFloatInterval(120, 300).Interpolate(0.5f), 210.f);
	EXPECT_TRUE(FInt32Range().Contains(INT32_MIN));
	EXPECT_EQ(FInt32Range().GetLowerBoundValue(), 0);
	EXPECT_TRUE(FInt32Range(3, 3).IsEmpty());
	EXPECT_FALSE(FInt32Range::Inclusive(3, 3).IsEmpty());
	EXPECT_FALSE(FInt32Range(3, 7).Contains(7));
}

TEST(Colors, ConvertBetweenSrgbAndLinear)
{
	const FColor colour = FColor::FromHex(TEXT("FF8000"));
	EXPECT_EQ(colour, FColor(255, 128, 0, 255));
	EXPECT_EQ(FColor::FromHex(TEXT("#01020304")), FColor(1, 2, 3, 4));
	for (const TCHAR* bad : {TEXT(""), TEXT("FF80"), TEXT("FF80GG"), TEXT("0102030405")})
	{
		EXPECT_EQ(FColor::FromHex(bad), FColor());
	}
	EXPECT_NEAR(FLinearColor(colour).G, 0.21586f, 1e-5f);
	EXPECT_EQ(colour.ReinterpretAsLinear().G, 128 / 255.f);
	EXPECT_EQ(FLinearColor::White.ToFColor(true), FColor::White);
	for (int32 i = 0; i < 256; ++i)
	{
		const FColor gray(i, i, i, i);
		ASSERT_EQ(FLinearColor(gray).ToFColor(true), gray);
		ASSERT_EQ(gray.ReinterpretAsLinear().ToFColor(false), gray);
	}
	EXPECT_EQ(FLinearColor(1, 0.5f, 0).ToString(), TEXT("(R=1.000000,G=0.500000,B=0.000000,A=1.000000)"));
	EXPECT_EQ(FLinearColor::MakeRandomSeededColor(5), FLinearColor::MakeRandomSeededColor(5));
}
