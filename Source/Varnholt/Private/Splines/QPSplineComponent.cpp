#include "Splines/QPSplineComponent.h"

#include "Components/BoxComponent.h"
#include "Components/SplineMeshComponent.h"
#include "GameFramework/Actor.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "VarnholtLog.h"

static constexpr ESplineCoordinateSpace::Type Local = ESplineCoordinateSpace::Local;

template <typename T>
static void DestroyFrom(TArray<TObjectPtr<T>>& components, int32 num)
{
	while (components.Num() > num)
	{
		components.Pop()->DestroyComponent();
	}
}

void UQPSplineComponent::UpdateSplineMeshes()
{
	check(GetNumberOfSplinePoints() >= 2);
	const float length = GetSplineLength();
	const int32 numMeshes = UQPSplineMeshGenerationLibrary::GetNumPieces(length, mSplineMeshLength);
	DestroyFrom(mSplineMeshComponents, numMeshes);
	DestroyFrom(mCustomDepthSplineMeshComponents, numMeshes);
	while (mSplineMeshComponents.Num() < numMeshes)
	{
		AddSegmentMesh();
	}
	const float segment = length / FMath::Max(numMeshes, 1);
	for (int32 index = 0; index < numMeshes; ++index)
	{
		const float start = index * segment;
		const float end = start + segment;
		const auto bend = [&](USplineMeshComponent* mesh)
		{
			mesh->SetStartAndEnd(GetLocationAtDistanceAlongSpline(start, Local),
				GetTangentAtDistanceAlongSpline(start, Local).GetSafeNormal() * segment,
				GetLocationAtDistanceAlongSpline(end, Local),
				GetTangentAtDistanceAlongSpline(end, Local).GetSafeNormal() * segment);
		};
		mSplineMeshComponents[index]->SetSplineUpDir(GetUpVectorAtDistanceAlongSpline(start, Local), false);
		bend(mSplineMeshComponents[index]);
		if (mAdditionalCustomDepthPass)
		{
			bend(mCustomDepthSplineMeshComponents[index]);
		}
	}
	if (mGenerateCollisions)
	{
		GenerateSplineCollisions();
	}
}

USplineMeshComponent* UQPSplineComponent::CreateSplineMeshComponent()
{
	USplineMeshComponent* const newSplineMeshComponent = NewObject<USplineMeshComponent>(GetOwner());
	check(newSplineMeshComponent);
	newSplineMeshComponent->SetMobility(EComponentMobility::Movable);
	newSplineMeshComponent->SetupAttachment(this);
	newSplineMeshComponent->SetStaticMesh(mSplineMesh);
	return newSplineMeshComponent;
}

void UQPSplineComponent::AddSegmentMesh()
{
	USplineMeshComponent* const mesh = CreateSplineMeshComponent();
	if (!mGenerateCollisions)
	{
		mesh->SetCollisionProfileName(GetCollisionProfileName());
	}
	ApplyOverrideMaterial(mesh);
	mesh->RegisterComponent();
	mSplineMeshComponents.Add(mesh);
	if (mAdditionalCustomDepthPass)
	{
		USplineMeshComponent* const twin = CreateSplineMeshComponent();
		twin->SetRenderCustomDepth(true);
		twin->SetRenderInMainPass(false);
		twin->SetCastShadow(false);
		twin->RegisterComponent();
		mCustomDepthSplineMeshComponents.Add(twin);
	}
}

void UQPSplineComponent::ApplyOverrideMaterial(USplineMeshComponent* mesh) const
{
	for (int32 slot = 0; slot < mesh->GetNumMaterials(); ++slot)
	{
		mesh->SetMaterial(slot, mOverrideMaterial);
	}
}

void UQPSplineComponent::SetOverrideMaterial(UMaterialInterface* material)
{
	mOverrideMaterial = material;
	for (USplineMeshComponent* const mesh : mSplineMeshComponents)
	{
		ApplyOverrideMaterial(mesh);
	}
}

void UQPSplineComponent::SetAdditionalCustomDepthPass(bool enabled)
{
	if (IsRegistered())
	{
		UE_LOG(LogGame, Log,
			TEXT("Trying to change if the spline component should do a additional pass after it has been registered, bailing "
				 "out"));
		return;
	}
	mAdditionalCustomDepthPass = enabled;
}

USplineMeshComponent* UQPSplineComponent::GetMesh(int32 index) const
{
	check(mSplineMeshComponents.IsValidIndex(index));
	return mSplineMeshComponents[index];
}

void UQPSplineComponent::GenerateSplineCollisions()
{
	const float length = GetSplineLength();
	const int32 numBoxes = UQPSplineMeshGenerationLibrary::GetNumPieces(length, mCollisionSpacing, 0);
	if (numBoxes < mSplineCollisionComponents.Num())
	{
		check(Mobility != EComponentMobility::Static);
		DestroyFrom(mSplineCollisionComponents, numBoxes);
	}
	else if (numBoxes > mSplineCollisionComponents.Num())
	{
		check((Mobility == EComponentMobility::Static && mSplineCollisionComponents.Num() == 0) ||
			  Mobility != EComponentMobility::Static);
	}
	else if (Mobility == EComponentMobility::Static)
	{
		return;
	}
	for (int32 index = 0; index < numBoxes; ++index)
	{
		if (mSplineCollisionComponents.IsValidIndex(index))
		{
			GenerateCollisionIdx(index, length, numBoxes);
			continue;
		}
		UBoxComponent* const newBoxComponent =
			NewObject<UBoxComponent>(GetOwner(), FName(*FString::Printf(TEXT("SplineCollision_%i"), index)));
		check(newBoxComponent);
		newBoxComponent->SetMobility(Mobility);
		newBoxComponent->SetupAttachment(this);
		newBoxComponent->SetNetAddressable();
		newBoxComponent->SetBoxExtent(mCollisionExtent, false);
		newBoxComponent->SetCollisionProfileName(GetCollisionProfileName());
		mSplineCollisionComponents.Add(newBoxComponent);
		GenerateCollisionIdx(index, length, numBoxes);
		newBoxComponent->RegisterComponent();
	}
}

void UQPSplineComponent::GenerateCollisionIdx(int32 index, float splineLength, int32 numBoxes)
{
	constexpr ESplineCoordinateSpace::Type World = ESplineCoordinateSpace::World;
	const float distance = splineLength / numBoxes * (index + 0.5f);
	UBoxComponent* const box = mSplineCollisionComponents[index];
	box->SetWorldLocationAndRotation(
		GetLocationAtDistanceAlongSpline(distance, World), GetTangentAtDistanceAlongSpline(distance, World).ToOrientationQuat());
	box->AddRelativeLocation(mCollisionOffset);
}
