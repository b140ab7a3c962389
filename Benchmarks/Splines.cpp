// Computing a belt's spline anew, as previews do in every frame; and the vectorized kernels compared with plain loops.

#include "BenchWorld.h"
#include "Components/SplineComponent.h"
#include "Components/SplineMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "GameFramework/Actor.h"
#include "Math/RandomStream.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineBuildings.h"
#include "Splines/SplineKernels.h"
#include "Splines/SplineUtils.h"

#include <benchmark/benchmark.h>

namespace
{
	/** The longest belt that players can build. Its end moves a little in each frame. */
	void LongestBelt(benchmark::State& state)
	{
		constexpr float MeshLength = 200;
		constexpr float MaxLength = 5600;
		FBenchWorld world;
		AActor* const actor = world.World->SpawnActor<AActor>(FVector::ZeroVector, FRotator::ZeroRotator);
		USplineComponent* const spline = NewObject<USplineComponent>(actor);
		actor->SetRootComponent(spline);
		spline->RegisterComponent();
		UStaticMesh* const mesh = NewObject<UStaticMesh>();
		TArray<TObjectPtr<USplineMeshComponent>> meshes;
		TArray<FSplinePointData> points;
		int32 frame = 0;
		for (auto _ : state)
		{
			FSplineBuilder builder(points);
			builder.Start(FVector::ZeroVector, FVector::ForwardVector);
			builder.AddSegment(FVector(100, 0, 0), FVector(50, 0, 0));
			FSplineUtils::BuildBendStraightBendSpline2D(
				builder, 199, 199, FVector(4200, 2800 + ++frame % 50, 300), FVector::BackwardVector);
			FSplineBuildings::FillSpline(spline, points);
			UQPSplineMeshGenerationLibrary::BuildSplineMeshes(
				spline, MaxLength, mesh, MeshLength, meshes, [](USplineMeshComponent*) {});
		}
		state.counters["length"] = spline->GetSplineLength();
		state.counters["meshes"] = meshes.Num();
	}

	/** Random places on 100 splines. */
	struct FPlaces
	{
		static constexpr int32 Num = 4096;

		FPlaces()
		{
			FRandomStream random(7);
			for (int32 index = 0; index < 100; ++index)
			{
				USplineComponent* const spline = NewObject<USplineComponent>();
				spline->ClearSplinePoints(false);
				for (int32 point = 0; point < 6; ++point)
				{
					const FVector tangent(400, random.FRandRange(-300.f, 300.f), random.FRandRange(-100.f, 100.f));
					spline->AddSplinePointFromData({FVector(point * 500, 0, 0) + random.VRand() * 100, tangent, tangent},
						ESplineCoordinateSpace::Local, false);
				}
				spline->UpdateSpline();
				Splines.Add(spline);
			}
			for (int32 index = 0; index < Num; ++index)
			{
				const USplineComponent* const spline = Splines[random.RandRange(0, Splines.Num() - 1)];
				const FSplineCurves& curves = spline->SplineCurves;
				Requests.Add({random.FRandRange(0.f, spline->GetSplineLength()), curves.ReparamTable.Points.GetData(),
					curves.Position.Points.GetData(), curves.ReparamTable.Points.Num(), curves.Position.Points.Num()});
				Transforms.Add(FTransform3f(FQuat4f(FVector3f(0, 0, 1), random.FRandRange(0.f, 6.f)), FVector3f(100, 200, 300)));
			}
			for (TArray<FVector3f>& array : Segments)
			{
				array.SetNum(Num);
			}
			Alphas.SetNum(Num);
			Frames.SetNum(Num);
		}
		void Gather()
		{
			GatherSplineSegments(Requests.GetData(), Segments[0].GetData(), Segments[1].GetData(), Segments[2].GetData(),
				Segments[3].GetData(), Alphas.GetData(), Num);
		}
		void Evaluate()
		{
			EvaluateSplineFrames(Frames.GetData(), Segments[0].GetData(), Segments[1].GetData(), Segments[2].GetData(),
				Segments[3].GetData(), Transforms.GetData(), Alphas.GetData(), Num);
		}

		TArray<USplineComponent*> Splines;
		TArray<FSplineSampleRequest> Requests;
		TArray<FTransform3f> Transforms;
		/** Start, start tangent, end, end tangent. */
		TArray<FVector3f> Segments[4];
		TArray<float> Alphas;
		TArray<FMatrix> Frames;
	};

	template <typename Key>
	int32 FindKey(const Key* keys, int32 count, float input)
	{
		int32 low = 0;
		while (count - low > 1)
		{
			const int32 middle = (low + count) / 2;
			(keys[middle].InVal <= input ? low : count) = middle;
		}
		return low;
	}

	void GatherPlainly(FPlaces& places)
	{
		for (int32 index = 0; index < FPlaces::Num; ++index)
		{
			const FSplineSampleRequest& request = places.Requests[index];
			const int32 row = FindKey(request.ReparamKeys, request.NumReparamKeys, request.SampleInput);
			const FSplineReparamKey& before = request.ReparamKeys[row];
			float key = before.OutVal;
			if (row + 1 < request.NumReparamKeys)
			{
				const FSplineReparamKey& after = request.ReparamKeys[row + 1];
				key += (after.OutVal - before.OutVal) * ((request.SampleInput - before.InVal) / (after.InVal - before.InVal));
			}
			const int32 point = FindKey(request.PositionKeys, request.NumPositionKeys, key);
			const FSplinePositionKey& start = request.PositionKeys[point];
			const FSplinePositionKey& end = request.PositionKeys[FMath::Min(point + 1, request.NumPositionKeys - 1)];
			places.Segments[0][index] = FVector3f(start.OutVal);
			places.Segments[1][index] = FVector3f(start.LeaveTangent);
			places.Segments[2][index] = FVector3f(end.OutVal);
			places.Segments[3][index] = FVector3f(end.ArriveTangent);
			places.Alphas[index] = key - FMath::FloorToFloat(key);
		}
	}

	void EvaluatePlainly(FPlaces& places)
	{
		for (int32 index = 0; index < FPlaces::Num; ++index)
		{
			const FVector3f p0 = places.Segments[0][index];
			const FVector3f t0 = places.Segments[1][index];
			const FVector3f p1 = places.Segments[2][index];
			const FVector3f t1 = places.Segments[3][index];
			const float t = places.Alphas[index];
			const float tt = t * t;
			const float ttt = tt * t;
			const float h01 = 3 * tt - 2 * ttt;
			const FVector3f position = p0 * (1 - h01) + t0 * (ttt - 2 * tt + t) + p1 * h01 + t1 * (ttt - tt);
			const FVector3f x =
				((p1 - p0) * (6 * t - 6 * tt) + t0 * (3 * tt - 4 * t + 1) + t1 * (3 * tt - 2 * t)).GetSafeNormal();
			const FVector3f y = (FVector3f::UpVector ^ x).GetSafeNormal();
			const FVector3f z = (x ^ y).GetSafeNormal();
			places.Frames[index] =
				FMatrix(FVector(x), FVector(y), FVector(z), FVector(places.Transforms[index].TransformPosition(position)));
		}
	}

	/** Checks that kernel and loop agree except for rounding. */
	void Run(benchmark::State& state, void (*work)(FPlaces&))
	{
		FPlaces places;
		places.Gather();
		places.Evaluate();
		const TArray<FMatrix> expected = places.Frames;
		for (auto _ : state)
		{
			work(places);
			benchmark::ClobberMemory();
		}
		places.Evaluate();
		for (int32 index = 0; index < FPlaces::Num; ++index)
		{
			if (!places.Frames[index].Equals(expected[index], 0.01))
			{
				state.SkipWithError("not the same places");
			}
		}
		state.SetItemsProcessed(state.iterations() * FPlaces::Num);
	}
}

BENCHMARK(LongestBelt)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, GatherKernel, [](FPlaces& places) { places.Gather(); })->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, GatherLoop, GatherPlainly)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, EvaluateKernel, [](FPlaces& places) { places.Evaluate(); })->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Run, EvaluateLoop, EvaluatePlainly)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
