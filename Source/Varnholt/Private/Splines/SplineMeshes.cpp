#include "Components/SplineMeshComponent.h"
#include "GameFramework/Actor.h"
#include "Holograms/QPHologram.h"
#include "InstancedSplineMeshComponent.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"

static constexpr ESplineCoordinateSpace::Type Local = ESplineCoordinateSpace::Local;

/** Returns a part of the spline for bending a mesh. The tangents are as long as the part. */
static FSplineInstance GetStretch(const USplineComponent* spline, float start, float end)
{
	const float length = end - start;
	return {spline->GetLocationAtDistanceAlongSpline(start, Local),
		spline->GetTangentAtDistanceAlongSpline(start, Local).GetSafeNormal() * length,
		spline->GetLocationAtDistanceAlongSpline(end, Local),
		spline->GetTangentAtDistanceAlongSpline(end, Local).GetSafeNormal() * length};
}

static FSplineInstance GetSegment(const USplineComponent* spline, float length, int32 index, int32 numSegments)
{
	const float segment = length / numSegments;
	return GetStretch(spline, index * segment, (index + 1) * segment);
}

void UQPSplineMeshGenerationLibrary::BuildSplineMeshes(USplineComponent* spline, float maxLength, UStaticMesh* mesh,
	float meshLength, TArray<TObjectPtr<USplineMeshComponent>>& inout_meshes, TFunctionRef<void(USplineMeshComponent*)> setUp)
{
	check(spline);
	const float length = FMath::Max(0.f, FMath::Min(spline->GetSplineLength(), maxLength));
	const int32 numMeshes = length > UE_SMALL_NUMBER ? GetNumPieces(length, meshLength) : 0;
	while (inout_meshes.Num() > numMeshes)
	{
		inout_meshes.Pop()->DestroyComponent();
	}
	while (inout_meshes.Num() < numMeshes)
	{
		USplineMeshComponent* const component = NewObject<USplineMeshComponent>(spline->GetOwner());
		component->SetupAttachment(spline);
		setUp(component);
		component->ResetRelativeTransform();
		component->ComponentTags.AddUnique(AQPHologram::HOLOGRAM_MESH_TAG);
		inout_meshes.Add(component);
	}
	for (int32 index = 0; index < numMeshes; ++index)
	{
		USplineMeshComponent* const component = inout_meshes[index];
		const FSplineInstance segment = GetSegment(spline, length, index, numMeshes);
		component->SetStartAndEnd(segment.StartPos, segment.StartTangent, segment.EndPos, segment.EndTangent);
		component->SetStaticMesh(mesh);
		if (!component->IsRegistered())
		{
			component->RegisterComponent();
		}
	}
}

void UQPSplineMeshGenerationLibrary::BuildNaniteSplineMeshes(
	USplineComponent* spline, UStaticMesh* mesh, float meshLength, TArray<USplineMeshComponent*>& out_meshes)
{
	const float length = spline->GetSplineLength();
	const int32 numMeshes = GetNumPieces(length + meshLength, meshLength);
	for (int32 index = 0; index < numMeshes; ++index)
	{
		USplineMeshComponent* const component = NewObject<USplineMeshComponent>(spline);
		component->SetSplineUpDir(spline->GetDefaultUpVector(Local));
		component->SetStaticMesh(mesh);
		component->SetupAttachment(spline);
		const FSplineInstance segment = GetSegment(spline, length, index, numMeshes);
		component->SetStartAndEnd(segment.StartPos, segment.StartTangent, segment.EndPos, segment.EndTangent);
		component->RegisterComponent();
		out_meshes.Add(component);
	}
}

void UQPSplineMeshGenerationLibrary::BuildSplineMeshesInstanced(
	const USplineComponent* spline, float meshLength, UInstancedSplineMeshComponent* splineInstances)
{
	check(spline);
	check(splineInstances);
	splineInstances->ClearInstances();
	splineInstances->SetSplineUpDir(spline->GetDefaultUpVector(Local));
	const float length = spline->GetSplineLength();
	const int32 numSegments = GetNumPieces(length + meshLength, meshLength);
	for (int32 index = 0; index < numSegments; ++index)
	{
		const FSplineInstance segment = GetSegment(spline, length, index, numSegments);
		splineInstances->AddSplineInstance(
			segment.StartPos, segment.StartTangent, segment.EndPos, segment.EndTangent, false, true, true);
	}
	splineInstances->SetMobility(EComponentMobility::Static);
}

/** Returns the distance at which the mesh instance from `start` ends. Instances are long on straight parts, and one step long on bends. */
static float FindEndOfRun(const USplineComponent* spline, float start, float length, float step)
{
	constexpr double Straightness = 0.05;
	const FVector direction = spline->GetDirectionAtDistanceAlongSpline(start, Local);
	const int32 numSteps = FMath::Max(FMath::TruncToInt((length - start + step - 1) / step), 1);
	float end = start;
	for (int32 index = 1; index <= numSteps; ++index)
	{
		const float next = FMath::Min(start + index * step, length);
		const bool isStraight = direction.Equals(spline->GetDirectionAtDistanceAlongSpline(next, Local), Straightness);
		if (index == 1 || isStraight || index == numSteps)
		{
			end = next;
		}
		if (!isStraight)
		{
			break;
		}
	}
	return length - end <= step / 2 ? length : end;
}

void UQPSplineMeshGenerationLibrary::BuildSplineMeshesPerSegmentInstanced(
	const USplineComponent* spline, UStaticMesh* mesh, float meshLength, UInstancedSplineMeshComponent* splineInstances)
{
	constexpr float ShortestRest = 0.01f;
	check(spline);
	check(splineInstances);
	splineInstances->ClearInstances();
	splineInstances->SetNumCustomDataFloats(2);
	splineInstances->SetStaticMesh(mesh);
	splineInstances->SetSplineUpDir(spline->GetDefaultUpVector(Local));
	const float length = GetNumPieces(spline->GetSplineLength(), meshLength) > 0 ? spline->GetSplineLength() : 0;
	for (float start = 0.f; length - start > ShortestRest;)
	{
		const float end = FindEndOfRun(spline, start, length, meshLength / 2);
		const FSplineInstance run = GetStretch(spline, start, end);
		const int32 index =
			splineInstances->AddSplineInstance(run.StartPos, run.StartTangent, run.EndPos, run.EndTangent, true, true, true);
		splineInstances->SetCustomDataValue(index, 0, end - start, false);
		splineInstances->SetCustomDataValue(index, 1, FMath::Fmod(end, meshLength), false);
		start = end;
	}
	splineInstances->MarkRenderStateDirty();
	splineInstances->SetMobility(EComponentMobility::Static);
}
