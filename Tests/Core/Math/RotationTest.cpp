#include "Math/Math.h"
#include "Math/RandomStream.h"
#include "Math/RotationMatrix.h"

#include "Containers/String.h"

#include <gtest/gtest.h>

namespace
{
	void ExpectNear(const FVector& actual, const FVector& expected, double tolerance = 1e-9)
	{
		EXPECT_TRUE(actual.Equals(expected, tolerance))
			<< "(" << actual.X << " " << actual.Y << " " << actual.Z << ") instead of (" << expected.X << " " << expected.Y << " "
			<< expected.Z << ")";
	}
}

TEST(Vectors, NormalizingKeepsUnitVectorsAndRejectsTinyOnes)
{
	// The squared length is exactly 1, so the vector must not change in its last bits.
	const FVector unit(0.6, 0.8, 0);
	ASSERT_EQ(unit.SizeSquared(), 1);
	EXPECT_EQ(unit.GetSafeNormal(), unit);
	EXPECT_EQ(FVector(9.9e-5, 0, 0).GetSafeNormal(), FVector::ZeroVector);
	EXPECT_EQ(FVector(1.1e-4, 0, 0).GetSafeNormal(), FVector::ForwardVector);
	EXPECT_EQ(FVector(0, 3, 100).GetSafeNormal2D(), FVector::RightVector);
	FVector small(9e-5, 0, 0);
	EXPECT_FALSE(small.Normalize());
	EXPECT_EQ(small, FVector(9e-5, 0, 0));
}

TEST(Vectors, ToStringHasAFixedFormat)
{
	EXPECT_EQ(FVector(1, -2.5, 1000).ToString(), TEXT("X=1.000 Y=-2.500 Z=1000.000"));
	EXPECT_EQ(FVector(1, 0, -2.5).ToCompactString(), TEXT("V(X=1.00, Z=-2.50)"));
	EXPECT_EQ(FVector(1e-4, 0, 0).ToCompactString(), TEXT("V(0)"));
	EXPECT_EQ(FRotator(1, 2, 3).ToString(), TEXT("P=1.000000 Y=2.000000 R=3.000000"));
}

TEST(Rotations, PositiveYawPitchAndRollHaveTheRightDirection)
{
	const FVector x = FVector::ForwardVector;
	const FVector y = FVector::RightVector;
	const FVector z = FVector::UpVector;
	ExpectNear(FRotator(0, 90, 0).RotateVector(x), y);
	ExpectNear(FRotator(90, 0, 0).RotateVector(x), z);
	ExpectNear(FRotator(0, 0, 90).RotateVector(z), y);
	ExpectNear(x.RotateAngleAxis(90, z), y);
	// Roll is applied first, and yaw last.
	ExpectNear(FRotator(0, 90, 90).RotateVector(z), -x);
	ExpectNear(z ^ x, y);
}

TEST(Rotations, RotatorQuatAndMatrixGiveTheSameResult)
{
	const FRandomStream random(5);
	for (int32 i = 0; i < 500; ++i)
	{
		// Every fifth rotation points straight up or down, where yaw and roll have the same axis.
		const double pitch = i % 5 != 0 ? random.FRandRange(-90., 90.) : i % 2 != 0 ? 90 : -90;
		const FRotator rotator(pitch, random.FRandRange(-180., 180.), random.FRandRange(-180., 180.));
		const FQuat quat = rotator.Quaternion();
		const FVector v = random.VRand() * 1000;
		const FVector turned = quat.RotateVector(v);
		ExpectNear(quat.Rotator().RotateVector(v), turned, 1e-6);
		ExpectNear(FRotationMatrix(rotator).TransformVector(v), turned, 1e-6);
		ExpectNear(FRotationMatrix(rotator).ToQuat().RotateVector(v), turned, 1e-6);
		ExpectNear(rotator.GetInverse().RotateVector(turned), v, 1e-6);
		ExpectNear(rotator.Vector(), quat.GetForwardVector());
		ExpectNear(v.ToOrientationRotator().Vector(), v.GetSafeNormal());
		const FVector w = random.VRand();
		ExpectNear(FQuat::FindBetweenVectors(v, w).RotateVector(v) / 1000, w);
	}
	EXPECT_EQ(FRotator::NormalizeAxis(-180), 180);
	EXPECT_EQ(FRotator::NormalizeAxis(540), 180);
	EXPECT_EQ(FRotator::ClampAxis(-90), 270);
}

TEST(Rotations, MatricesFromTwoAxesKeepTheFirstExactly)
{
	const FVector up = FVector::UpVector;
	const FVector steep = FVector(0.001, 0, 1).GetSafeNormal();
	struct FCase
	{
		FMatrix Matrix;
		FVector X, Y, Z;
	};
	const FCase cases[] = {
		{FRotationMatrix::MakeFromXZ({0, 5, 0}, {1, 1, 1}), {0, 1, 0}, FVector(-1, 0, 1).GetSafeNormal(),
			FVector(1, 0, 1).GetSafeNormal()},
		{FRotationMatrix::MakeFromZX(up, {3, 3, 7}), FVector(1, 1, 0).GetSafeNormal(), FVector(-1, 1, 0).GetSafeNormal(), up},
		{FRotationMatrix::MakeFromXY({1, 0, 0}, {1, 1, 0}), {1, 0, 0}, {0, 1, 0}, up},
		{FRotationMatrix::MakeFromYZ({0, 1, 0}, {0, 1, 1}), {1, 0, 0}, {0, 1, 0}, up},
		// If the second axis is parallel to the first, world Z is used instead, or world X if the first axis is steep.
		{FRotationMatrix::MakeFromXZ({0, 1, 0}, {0, -2, 0}), {0, 1, 0}, {-1, 0, 0}, up},
		{FRotationMatrix::MakeFromXZ(up, up), up, {0, -1, 0}, {1, 0, 0}},
		{FRotationMatrix::MakeFromX(steep), steep, {0, -1, 0}, steep ^ FVector(0, -1, 0)},
		{FRotationMatrix::MakeFromZ(up), {0, -1, 0}, {1, 0, 0}, up},
		{FRotationMatrix::MakeFromX(FVector::ZeroVector), {1, 0, 0}, {0, 1, 0}, up},
	};
	for (const FCase& c : cases)
	{
		SCOPED_TRACE(&c - cases);
		ExpectNear(c.Matrix.GetScaledAxis(EAxis::X), c.X);
		ExpectNear(c.Matrix.GetScaledAxis(EAxis::Y), c.Y);
		ExpectNear(c.Matrix.GetScaledAxis(EAxis::Z), c.Z);
	}
}

TEST(Transforms, GiveTheSameResultAsTheirMatrices)
{
	const FRandomStream random(11);
	for (int32 i = 0; i < 500; ++i)
	{
		const auto draw = [&](bool uniform)
		{
			FVector scale(random.FRandRange(0.5, 2.), random.FRandRange(0.5, 2.), random.FRandRange(0.5, 2.));
			scale = uniform ? FVector(scale.X) : scale;
			if (i % 3 == 0)
			{
				scale[i % 2] *= -1;
			}
			return FTransform(FQuat(random.VRand(), random.FRandRange(-3., 3.)), random.VRand() * 1000, scale);
		};
		const FTransform a = draw(false);
		const FTransform b = draw(true);
		const FVector p = random.VRand() * 100;
		const FVector through = b.TransformPosition(a.TransformPosition(p));
		ExpectNear((a * b).TransformPosition(p), through, 1e-6);
		ExpectNear((a.ToMatrixWithScale() * b.ToMatrixWithScale()).TransformPosition(p), through, 1e-6);
		ExpectNear((a.GetRelativeTransform(b) * b).TransformPosition(p), a.TransformPosition(p), 1e-6);
		ExpectNear(a.InverseTransformPosition(a.TransformPosition(p)), p, 1e-6);
		if (i % 3 != 0)
		{
			ExpectNear(b.Inverse().TransformPosition(b.TransformPosition(p)), p, 1e-6);
		}
		ExpectNear(a.ToMatrixWithScale().Inverse().TransformPosition(a.TransformPosition(p)), p, 1e-6);
		ExpectNear(FTransform(a.ToMatrixWithScale()).TransformPosition(p), a.TransformPosition(p), 1e-6);
	}
	// A transform with a scale of 0 has no inverse, but must not give infinite numbers.
	const FTransform flat(FQuat::Identity, FVector(1, 2, 3), FVector(1, 1, 0));
	EXPECT_EQ(flat.InverseTransformPosition(FVector(2, 2, 9)), FVector(1, 0, 0));
	EXPECT_TRUE(FTransform(FQuat(0, 0, 0, -1)).Equals(FTransform::Identity));
}
