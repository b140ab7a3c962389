#include "Conveyors/QPBuildableConveyorBelt.h"

#include "AkAudioEvent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Net/Replication.h"
#include "Splines/QPSoundSplineComponent.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

using namespace ESplineCoordinateSpace;

AQPBuildableConveyorBelt::AQPBuildableConveyorBelt()
{
	mHologramClass = AQPConveyorBeltHologram::StaticClass();
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->ClearSplinePoints();
}

void AQPBuildableConveyorBelt::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableConveyorBelt, mSplineData, COND_InitialOnly);
}

void AQPBuildableConveyorBelt::BeginPlay()
{
	FSplineBuildings::RemoveEndlessLineOfServer(*this, mSplineData);
	if (mSplineData.Num() < 2)
	{
		UE_LOG(LogGame, Warning,
			TEXT("%s::BeginPlay, not enough spline points '%i', at least 2 is required, making up some new values."), *GetName(),
			mSplineData.Num());
		const FVector tangent(50, 0, 0);
		mSplineData = {{FVector::ZeroVector, tangent, tangent}, {FVector(100, 0, 0), tangent, tangent}};
	}
	FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
	SetLength(mSplineComponent->GetSplineLength());

	const FVector extent(80, 80, 15);
	FSplineBuildings::CreateCollision(mSplineComponent, extent, float(extent.Y * 2), PhysicalMaterial);
	SetupConnections();
	Super::BeginPlay();
}

void AQPBuildableConveyorBelt::SetupConnections()
{
	const auto place = [](UQPFactoryConnectionComponent* end, EFactoryConnectionDirection direction, const FVector& location,
						   const FVector& facing)
	{
		end->SetDirection(direction);
		end->SetRelativeLocationAndRotation(location, facing.ToOrientationQuat());
	};
	const FSplinePointData& first = mSplineData[0];
	const FSplinePointData& last = mSplineData.Last();
	place(mConnection0, EFactoryConnectionDirection::FCD_INPUT, first.Location, -first.LeaveTangent);
	place(mConnection1, EFactoryConnectionDirection::FCD_OUTPUT, last.Location, last.ArriveTangent);
}

void AQPBuildableConveyorBelt::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	FSplineBuildings::RemoveEndlessLine(mSplineData);
}

void AQPBuildableConveyorBelt::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	FSplineBuildings::Unrotate(*this, mSplineData);
	if (isBlueprintWorld && !mSplineData.IsEmpty())
	{
		SetupConnections();
	}
}

bool AQPBuildableConveyorBelt::VerifyDefaults(FString& out_message) const
{
	const int32 count = GetNumFactoryConnections();
	if (Super::VerifyDefaults(out_message) && count != 2)
	{
		out_message =
			FString::Printf(TEXT("There must be exactly 2 factory connection components on a spline, found %i."), count);
		return false;
	}
	return out_message.IsEmpty();
}

void AQPBuildableConveyorBelt::Upgrade_Implementation(AActor* newActor)
{
	if (AQPBuildableConveyorBelt* const belt = Cast<AQPBuildableConveyorBelt>(newActor))
	{
		belt->SetItems(TakeItems());
	}
}

UQPConnectionComponent* AQPBuildableConveyorBelt::GetSplineConnection0() const
{
	return mConnection0;
}

UQPConnectionComponent* AQPBuildableConveyorBelt::GetSplineConnection1() const
{
	return mConnection1;
}

float AQPBuildableConveyorBelt::FindOffsetClosestToLocation(const FVector& location) const
{
	return mSplineComponent->FindDistanceClosestToWorldLocation(location);
}

void AQPBuildableConveyorBelt::GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const
{
	const float key = mSplineComponent->GetInputKeyAtDistanceAlongSpline(offset);
	out_location = mSplineComponent->GetLocationAtSplineInputKey(key, World);
	out_direction = mSplineComponent->GetDirectionAtSplineInputKey(key, World);
}

FVector AQPBuildableConveyorBelt::GetLocalLocationAtOffset(float offset) const
{
	return mSplineComponent->GetLocationAtDistanceAlongSpline(offset, Local);
}

FVector AQPBuildableConveyorBelt::GetVelocityForBase(const AActor* basedActor, const UPrimitiveComponent*) const
{
	constexpr double HalfWidth = 70;
	check(basedActor);
	const FVector place = basedActor->GetActorLocation();
	const float key = mSplineComponent->FindInputKeyClosestToWorldLocation(place);
	const FVector nearest = mSplineComponent->GetLocationAtSplineInputKey(key, World);
	return FVector::DistSquared2D(place, nearest) < FMath::Square(HalfWidth)
			   ? mSplineComponent->GetDirectionAtSplineInputKey(key, World) * mSpeed
			   : FVector::ZeroVector;
}

void AQPBuildableConveyorBelt::CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
	const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance)
{
	FSplineBuildings::CreateClearance(spline, points, actorTransform, FVector2D(79, 15), 50, 20, out_data, maxDistance);
}

void AQPBuildableConveyorBelt::GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const
{
	if (!HasActorBegunPlay() && !mSplineData.IsEmpty())
	{
		FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
	}
	CreateClearanceData(mSplineComponent, mSplineData, GetActorTransform(), out_data);
}

int32 AQPBuildableConveyorBelt::GetDismantleRefundReturnsMultiplier() const
{
	return mCostMultiplier != INDEX_NONE ? mCostMultiplier : GetCostMultiplierForLength(GetLength(), mMeshLength);
}

FVector AQPBuildableConveyorBelt::GetRefundSpawnLocationAndArea_Implementation(
	const FVector& aimHitLocation, float& out_radius) const
{
	out_radius = 150.f;
	return mSplineComponent->FindLocationClosestToWorldLocation(aimHitLocation, World);
}

TArray<FInstanceData> AQPBuildableConveyorBelt::GetActorLightweightInstanceData_Implementation()
{
	return FSplineBuildings::CreateInstances(mSplineComponent, mMesh, mMeshLength);
}

void AQPBuildableConveyorBelt::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	if (!mSplineAudioEvent)
	{
		return;
	}
	if (!mSoundSplineComponent)
	{
		mSoundSplineComponent = NewObject<UQPSoundSplineComponent>(this);
		mSoundSplineComponent->SetupAttachment(mSplineComponent);
		mSoundSplineComponent->AkAudioEvent = mSplineAudioEvent;
	}
	mSoundSplineComponent->RegisterComponent();
	mSoundSplineComponent->Activate();
	mSoundSplineComponent->PostAssociatedAkEvent();
}

void AQPBuildableConveyorBelt::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	if (mSoundSplineComponent)
	{
		mSoundSplineComponent->Stop();
		mSoundSplineComponent->Deactivate();
		mSoundSplineComponent->UnregisterComponent();
	}
}

float AQPBuildableConveyorBelt::GetSignificanceRange()
{
	const float heard = mSplineAudioEvent ? 1.05f * mSplineAudioEvent->MaxAttenuationRadius + GetLength() / 2 : 0.f;
	return FMath::Max(heard, Super::GetSignificanceRange());
}
