#include "QPCliffGrassBuilder.h"

#include "GrassInstancedStaticMeshComponent.h"
#include "Math/RandomStream.h"
#include "Math/RotationMatrix.h"

TArray<FQPAsyncCliffGrassBuilderTask::FTriangle> FQPAsyncCliffGrassBuilderTask::FindFlatTriangles() const
{
	const FVector scale = mCliffTransform.GetScale3D();
	const bool isMirrored = scale.X * scale.Y * scale.Z < 0.;
	TArray<FTriangle> triangles;
	for (int32 first = 0; first + 2 < mIndices.Num(); first += 3)
	{
		FTriangle triangle;
		for (int32 corner = 0; corner < 3; ++corner)
		{
			triangle.Corners[corner] = mCliffTransform.TransformPosition(FVector(mVertices[int32(mIndices[first + corner])]));
		}
		const auto& [a, b, c] = triangle.Corners;
		const FVector across = (c - a) ^ (b - a);
		triangle.Area = float(across.Size() / 2);
		triangle.Normal = across.GetSafeNormal() * (isMirrored ? -1. : 1.);
		const float slope = float(1. - triangle.Normal.Z) * 180.f;
		if (slope >= mSlope.Min && slope < mSlope.Max)
		{
			triangles.Add(triangle);
		}
	}
	return triangles;
}

void FQPAsyncCliffGrassBuilderTask::KeepOffBorders(TArray<FTriangle>& triangles)
{
	constexpr double Distance = 200.;
	constexpr int32 NumAroundInnerCorner = 4;
	TMap<FVector, int32> uses;
	for (const FTriangle& triangle : triangles)
	{
		for (const FVector& corner : triangle.Corners)
		{
			++uses.FindOrAdd(corner);
		}
	}
	triangles.RemoveAll(
		[&uses](FTriangle& triangle)
		{
			TArray<FVector*, TInlineAllocator<3>> border;
			const FVector* inner = nullptr;
			for (FVector& corner : triangle.Corners)
			{
				if (uses[corner] < NumAroundInnerCorner)
				{
					border.Add(&corner);
				}
				else
				{
					inner = &corner;
				}
			}
			if (border.IsEmpty())
			{
				return false;
			}
			if (border.Num() != 2)
			{
				return true;
			}
			for (FVector* const corner : border)
			{
				const FVector way = *inner - *corner;
				if (way.Size() < Distance)
				{
					return true;
				}
				*corner += way.GetSafeNormal() * Distance;
			}
			return false;
		});
}

TArray<FMatrix> FQPAsyncCliffGrassBuilderTask::Strew(const TArray<FTriangle>& triangles) const
{
	// The seed depends only on the location, so that the plants are the same each time.
	const FVector place = mCliffTransform.GetLocation();
	const int64 seed = int64(place.X + place.Y * place.Z);
	const FRandomStream places = FRandomStream(int32(seed));
	const FRandomStream sizes = FRandomStream(int32(seed + 1));
	TArray<FMatrix> plants;
	for (const FTriangle& triangle : triangles)
	{
		const auto& [a, b, c] = triangle.Corners;
		const int32 count = triangle.Area * mDensity > 1. ? FMath::FloorToInt(triangle.Area * mDensity + 0.5) : 0;
		for (int32 index = 0; index < count; ++index)
		{
			const float towardsC = places.GetFraction();
			const FVector between = FMath::Lerp(a, b, double(places.GetFraction()));
			const FVector location = FMath::Lerp(between, c, double(towardsC));
			const FVector scale(mScale.Interpolate(sizes.GetFraction()));
			plants.Add(FTransform(FRotationMatrix::MakeFromZ(triangle.Normal).Rotator(), location, scale).ToMatrixWithScale());
		}
	}
	return plants;
}

void FQPAsyncCliffGrassBuilderTask::DoWork()
{
	constexpr int32 MaxPerLeaf = 16384;
	if (mIndices.IsEmpty())
	{
		UE_LOG(LogTemp, Error, TEXT("[%s] has no Indices list, please check!"), *mCliffName);
		return;
	}
	TArray<FTriangle> triangles = FindFlatTriangles();
	KeepOffBorders(triangles);
	TArray<FMatrix> plants = Strew(triangles);
	if (plants.IsEmpty())
	{
		return;
	}
	TArray<float> customData;
	TArray<int32> sorted;
	TArray<int32> places;
	UHierarchicalInstancedStaticMeshComponent::BuildTreeAnyThread(
		plants, customData, 0, mMeshBounds, mClusterTree, sorted, places, mOcclusionLayerNum, MaxPerLeaf, false);
	mInstanceBuffer.AllocateInstances(plants.Num(), 0, true);
	for (int32 index = 0; index < sorted.Num(); ++index)
	{
		mInstanceBuffer.SetInstance(index, FMatrix44f(plants[sorted[index]]), 0.5f);
	}
}

void FQPAsyncCliffGrassBuilderTask::Apply()
{
	UGrassInstancedStaticMeshComponent* const component = mComponent.Get();
	const int32 count = mInstanceBuffer.GetNumInstances();
	if (!IsValid(component) || count == 0)
	{
		return;
	}
	if (component->PerInstanceRenderData)
	{
		component->PerInstanceRenderData->UpdateFromPreallocatedData(mInstanceBuffer);
	}
	else
	{
		component->InitPerInstanceRenderData(false, &mInstanceBuffer, false);
	}
	component->AcceptPrebuiltTree(mInstanceData, mClusterTree, mOcclusionLayerNum, count);
}
