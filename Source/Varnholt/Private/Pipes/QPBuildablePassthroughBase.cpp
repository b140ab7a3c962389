#include "Pipes/QPBuildablePassthroughBase.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/BoxComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Net/Replication.h"

void AQPBuildablePassthroughBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePassthroughBase, mSnappedBuildingThickness);
}

void AQPBuildablePassthroughBase::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	mSnappedBuildingThickness = IsPossibleLength(mSnappedBuildingThickness) ? mSnappedBuildingThickness : 0;
}

void AQPBuildablePassthroughBase::BeginPlay()
{
	// A malicious server can send any thickness.
	if (mSnappedBuildingThickness <= 0 || !(HasAuthority() || IsPossibleLength(mSnappedBuildingThickness)))
	{
		mSnappedBuildingThickness = mClearanceHeightMin;
	}
	if (mGenerateTunnelCollision)
	{
		CreateTunnelCollision();
	}
	CreateMeshes();
	Super::BeginPlay();
}

void AQPBuildablePassthroughBase::CreateTunnelCollision()
{
	UBoxComponent* const tunnel = NewObject<UBoxComponent>(this, TEXT("TunnelCollision"));
	tunnel->SetupAttachment(RootComponent);
	tunnel->SetBoxExtent(FVector(75, 75, mSnappedBuildingThickness / 2 + 20), false);
	tunnel->SetCollisionProfileName(TEXT("BuildingMesh"));
	tunnel->SetMobility(EComponentMobility::Static);
	tunnel->RegisterComponent();
}

double AQPBuildablePassthroughBase::GetCapHeight(float thickness)
{
	constexpr double Sunk = 3;
	return thickness / 2. - Sunk;
}

void AQPBuildablePassthroughBase::ForEachMesh(
	float thickness, TFunctionRef<void(UStaticMesh* mesh, const FVector& location, const FRotator& rotation)> visit) const
{
	const FVector cap = FVector::UpVector * GetCapHeight(thickness);
	if (mCapMesh)
	{
		FRotator turned = mEndCapRotation;
		turned.Roll += 180;
		visit(mCapMesh, -cap - mEndCapTranslation, turned);
	}
	const int32 numPieces = mMidMesh && mMidMeshLength > 0 ? FMath::FloorToInt(thickness / mMidMeshLength + 0.5f) : 0;
	for (int32 index = 0; index < numPieces; ++index)
	{
		visit(mMidMesh, FVector(0, 0, float(index) * mMidMeshLength - thickness / 2), mMidMeshRotation);
	}
	if (mCapMesh)
	{
		visit(mCapMesh, cap + mEndCapTranslation, mEndCapRotation);
	}
}

void AQPBuildablePassthroughBase::CreateMeshes()
{
	ForEachMesh(mSnappedBuildingThickness,
		[this](UStaticMesh* mesh, const FVector& location, const FRotator& rotation)
		{
			UQPColoredInstanceMeshProxy* const proxy = NewObject<UQPColoredInstanceMeshProxy>(this);
			proxy->SetupAttachment(RootComponent);
			proxy->SetMobility(EComponentMobility::Static);
			proxy->SetCollisionEnabled(ECollisionEnabled::QueryAndPhysics);
			proxy->SetCachedMaxDrawDistance(50000);
			proxy->SetStaticMesh(mesh);
			proxy->SetRelativeLocationAndRotation(location, rotation.Quaternion());
			proxy->RegisterComponent();
			mGeneratedMeshComponents.Add(proxy);
		});
}

int32 AQPBuildablePassthroughBase::GetDismantleRefundReturnsMultiplier() const
{
	return GetCostMultiplierForLength(mSnappedBuildingThickness, mCostSegmentLength);
}

// Floors that contain the passthrough

void AQPBuildablePassthroughBase::OverlapCheckFoundations(const UWorld* world, const FVector& location, const FQuat& rotation,
	float thickness, TArray<AQPBuildableFoundation*>& out_foundations) const
{
	TArray<FOverlapResult> overlaps;
	FCollisionObjectQueryParams types;
	types.AddObjectTypesToQuery(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	world->OverlapMultiByObjectType(overlaps, location, rotation, types,
		FCollisionShape::MakeBox(FVector(mClearanceThickness, mClearanceThickness, thickness) / 2));
	for (const FOverlapResult& overlap : overlaps)
	{
		if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(FindActorOf(overlap)))
		{
			out_foundations.Add(foundation);
		}
	}
}

void AQPBuildablePassthroughBase::GetIgnoredBuildablesForClearance(TArray<AQPBuildable*>& inout_buildables) const
{
	inout_buildables.AddUnique(const_cast<AQPBuildablePassthroughBase*>(this));
	TArray<AQPBuildableFoundation*> foundations;
	OverlapCheckFoundations(GetWorld(), GetActorLocation(), GetActorQuat(), mSnappedBuildingThickness, foundations);
	inout_buildables.Append(foundations);
}
