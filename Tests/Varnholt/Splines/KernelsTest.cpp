#include "Components/SplineComponent.h"
#include "Math/RandomStream.h"
#include "Splines/SplineKernels.h"

#include <gtest/gtest.h>

/** Returns the linear interpolation between two rows of the table. */
static float FindKey(const TArray<FInterpCurvePoint<float>>& table, float distance)
{
	int32 row = 1;
	while (row < table.Num() - 1 && table[row].InVal < distance)
	{
		++row;
	}
	return FMath::Lerp(
		table[row - 1].OutVal, table[row].OutVal, FMath::GetRangePct(table[row - 1].InVal, table[row].InVal, distance));
}

// Kernels compute for a whole batch what the spline computes one by one.
TEST(SplineKernels, GiveTheSameResultsAsTheSpline)
{
	FRandomStream random(3);
	USplineComponent* const spline = NewObject<USplineComponent>();
	spline->ClearSplinePoints(false);
	for (int32 index = 0; index < 12; ++index)
	{
		const FVector tangent = FVector(300, random.FRandRange(-300.f, 300.f), random.FRandRange(-100.f, 100.f));
		spline->AddSplinePointFromData(
			{FVector(index * 400, 0, 0) + random.VRand() * 50, tangent, tangent}, ESplineCoordinateSpace::Local, false);
	}
	spline->UpdateSpline();
	const FSplineCurves& curves = spline->SplineCurves;
	const FTransform3f place(FQuat4f(FVector3f(0, 0, 1), 1.f), FVector3f(100, 200, 300), FVector3f(1, 2, 1));

	for (const int32 count : {0, 1, 7, 8, 9, 100})
	{
		TArray<FSplineSampleRequest> requests;
		for (int32 index = 0; index < count; ++index)
		{
			// Includes distances beyond both ends.
			const float distance = random.FRandRange(-100.f, spline->GetSplineLength() + 100);
			requests.Add({distance, curves.ReparamTable.Points.GetData(), curves.Position.Points.GetData(),
				curves.ReparamTable.Points.Num(), curves.Position.Points.Num()});
		}
		// Makes the arrays exactly as long as the batch, so that AddressSanitizer finds any access beyond it.
		TArray<FVector3f> vectors[4];
		for (TArray<FVector3f>& array : vectors)
		{
			array.SetNum(count);
			array.Shrink();
		}
		TArray<float> alphas;
		alphas.SetNum(count);
		alphas.Shrink();
		TArray<FTransform3f> places;
		places.Init(place, count);
		places.Shrink();
		TArray<FMatrix> frames;
		frames.SetNum(count);
		frames.Shrink();
		GatherSplineSegments(requests.GetData(), vectors[0].GetData(), vectors[1].GetData(), vectors[2].GetData(),
			vectors[3].GetData(), alphas.GetData(), count);
		EvaluateSplineFrames(frames.GetData(), vectors[0].GetData(), vectors[1].GetData(), vectors[2].GetData(),
			vectors[3].GetData(), places.GetData(), alphas.GetData(), count);
		for (int32 index = 0; index < count; ++index)
		{
			const float distance = FMath::Clamp(requests[index].SampleInput, 0.f, spline->GetSplineLength());
			const float key = FindKey(curves.ReparamTable.Points, distance);
			const FVector location = spline->GetLocationAtSplineInputKey(key, ESplineCoordinateSpace::Local);
			const FVector direction = spline->GetDirectionAtSplineInputKey(key, ESplineCoordinateSpace::Local);
			const FVector right = (FVector::UpVector ^ direction).GetSafeNormal();
			const FMatrix& frame = frames[index];
			EXPECT_TRUE(frame.GetOrigin().Equals(FTransform(place).TransformPosition(location), 0.05)) << distance;
			EXPECT_TRUE(frame.GetScaledAxis(EAxis::X).Equals(direction, 1e-3)) << distance;
			EXPECT_TRUE(frame.GetScaledAxis(EAxis::Y).Equals(right, 1e-3)) << distance;
			EXPECT_TRUE(frame.GetScaledAxis(EAxis::Z).Equals(direction ^ right, 1e-3)) << distance;
		}
	}
}
