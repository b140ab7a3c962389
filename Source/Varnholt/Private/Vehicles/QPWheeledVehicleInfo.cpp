#include "Vehicles/QPWheeledVehicleInfo.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPOutlineColor.h"
#include "Items/QPItemDescriptor.h"
#include "Map/QPActorRepresentationManager.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "Player/QPPlayerState.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleRepresentations.h"
#include "Vehicles/QPWheeledVehicle.h"

AQPWheeledVehicleInfo::AQPWheeledVehicleInfo()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Movable);
	mSimulationMovement = CreateDefaultSubobject<UQPSplinePathMovementComponent>(TEXT("SimulationMovement"));
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPWheeledVehicleInfo::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mVehicle);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mStatus);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mIsFollowingPath);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mIsPossessed);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mTarget);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mCurrentStation);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mCurrentFuelClass);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mIsSimulationVisible);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mIsGhosting);
	DOREPLIFETIME_WITH_PARAMS(AQPWheeledVehicleInfo, mCustomizationData, FDoRepLifetimeParams{.bIsPushBased = true});
	DOREPLIFETIME(AQPWheeledVehicleInfo, mAuthoritativeLocation);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mAuthoritativeRotation);
	DOREPLIFETIME(AQPWheeledVehicleInfo, mAuthoritativeLinearVel);
	DOREPLIFETIME_CONDITION(AQPWheeledVehicleInfo, mVehicleClass, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPWheeledVehicleInfo, mBoundingBoxExtent, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPWheeledVehicleInfo, mBoundingBoxOffset, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPWheeledVehicleInfo, mWheelRadius, COND_InitialOnly);
}

void AQPWheeledVehicleInfo::Init(AQPWheeledVehicle* vehicle)
{
	mVehicle = vehicle;
	mVehicleClass = vehicle->GetClass();
	mActorRepresentationTexture = vehicle->GetMapTexture();
	mCompassMaterialInstance = vehicle->GetCompassMaterial();
	mMapText = vehicle->GetMapText();
	mDefaultRepresentationColor = vehicle->GetMapColor();
	mPlayerNametagColor = FindNametagColor();
	mAuthoritativeLocation = vehicle->GetActorLocation();
	mAuthoritativeRotation = vehicle->GetActorQuat();
	mSimulationMovement->SetTargetList(vehicle->FindTargetList());
	MeasureVehicle();
}

void AQPWheeledVehicleInfo::MeasureVehicle()
{
	const FBox box = mVehicle->CalculateComponentsBoundingBoxInLocalSpace(false);
	mBoundingBoxOffset = box.GetCenter();
	mBoundingBoxExtent = box.GetExtent();

	const USkeletalMesh* const mesh = mVehicle->GetMesh()->GetSkeletalMeshAsset();
	const UPhysicsAsset* const bodies = mesh ? mesh->GetPhysicsAsset() : nullptr;
	for (const UBodySetup* const body : bodies ? bodies->SkeletalBodySetups : TArray<TObjectPtr<UBodySetup>>())
	{
		const FKAggregateGeom& shapes = body->AggGeom;
		const float radius = !shapes.SphereElems.IsEmpty() ? shapes.SphereElems[0].Radius
							 : !shapes.BoxElems.IsEmpty()  ? shapes.BoxElems[0].Z / 2
														   : 0.f;
		if (radius > 0.f && body->BoneName.ToString().Contains(TEXT("wheel")))
		{
			mWheelRadius = radius;
			return;
		}
	}
}

void AQPWheeledVehicleInfo::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (IsValid(mVehicle.Get()))
	{
		Init(mVehicle);
	}
	else
	{
		Destroy();
	}
}

void AQPWheeledVehicleInfo::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		AddAsRepresentation();
		mSimulationMovement->mOnTargetReached.BindWeakLambda(this,
			[this](AQPTargetPoint* target)
			{
				if (IsValid(mVehicle.Get()))
				{
					mVehicle->OnSimulationTargetReached(target);
				}
			});
	}
	OnRep_IsSimulated();
}

void AQPWheeledVehicleInfo::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

// Target list and location of the truck

AQPDrivingTargetList* AQPWheeledVehicleInfo::GetTargetList() const
{
	return mSimulationMovement->GetTargetList();
}

FVector AQPWheeledVehicleInfo::GetVehicleLocation() const
{
	return IsValid(mVehicle.Get()) ? mVehicle->GetActorLocation() : mAuthoritativeLocation;
}

FRotator AQPWheeledVehicleInfo::GetVehicleRotation() const
{
	return IsValid(mVehicle.Get()) ? mVehicle->GetActorRotation() : mAuthoritativeRotation.Rotator();
}

FVector AQPWheeledVehicleInfo::GetRealActorLocation()
{
	return mIsFollowingPath ? mSimulationMovement->GetSimulatedLocation() : GetVehicleLocation();
}

FRotator AQPWheeledVehicleInfo::GetRealActorRotation()
{
	return mIsFollowingPath ? mSimulationMovement->GetSimulatedRotation() : GetVehicleRotation();
}

// Driver and status

FLinearColor AQPWheeledVehicleInfo::FindNametagColor() const
{
	const AQPPlayerState* const player = mVehicle ? mVehicle->GetPlayerState<AQPPlayerState>() : nullptr;
	return player ? player->GetNametagColor() : mDefaultRepresentationColor;
}

void AQPWheeledVehicleInfo::SetIsPossessed(bool isPossessed)
{
	if (isPossessed != mIsPossessed)
	{
		mIsPossessed = isPossessed;
		mPlayerNametagColor = FindNametagColor();
		UpdateRepresentation();
	}
}

void AQPWheeledVehicleInfo::SetVehicleStatus(EVehicleStatus status)
{
	if (status != mStatus)
	{
		mStatus = status;
		VehicleStatusChangedDelegate.Broadcast(status);
		UpdateRepresentation();
	}
}

bool AQPWheeledVehicleInfo::ShouldStayAtDock()
{
	if (!IsValid(mCurrentStation.Get()) || !IsValid(mVehicle.Get()))
	{
		return false;
	}
	if (mCurrentStation->IsLoadUnloading() && !mCurrentStation->GetIsInLoadMode())
	{
		return true;
	}
	if (!mCurrentStation->HasPower())
	{
		mVehicle->RestartTimeAtDock();
		return true;
	}
	if (mVehicle->GetTimeAtDock() < mCurrentStation->GetMinimumDockingTime())
	{
		return true;
	}
	AQPDockingStationInfo& station = *mCurrentStation->GetInfo();
	EDockingStationStatus status =
		mCurrentStation->HasSufficientFuelType() ? EDockingStationStatus::DSS_Operational : station.GetStationStatus();
	bool waitsForFuel = false;
	if (mVehicle->WasFuelAdded())
	{
		const bool isFull = mVehicle->HasFullTank();
		waitsForFuel = !isFull && mVehicle->CalculateFuelNeed() > 0.f;
		if (isFull && !mVehicle->IsSufficientFuelType(mCurrentFuelClass))
		{
			status = EDockingStationStatus::DSS_FuelTypeWarning;
		}
	}
	station.SetStationStatus(status);
	return waitsForFuel;
}

// Route

void AQPWheeledVehicleInfo::SetIsFollowingPath(bool isFollowingPath)
{
	if (isFollowingPath == mIsFollowingPath)
	{
		return;
	}
	mIsFollowingPath = isFollowingPath;
	IsFollowingPathChanged(isFollowingPath);
	if (isFollowingPath)
	{
		TryStartSplinePathMovement();
	}
	else
	{
		mSimulationMovement->ResetTarget(true);
	}
}

void AQPWheeledVehicleInfo::TryStartSplinePathMovement()
{
	AQPDrivingTargetList* const route = GetTargetList();
	if (!HasAuthority() || !mIsFollowingPath || !route || !mVehicle)
	{
		return;
	}
	if (route->GetTargetCount() == 0)
	{
		route->CalculateTargetCount();
	}
	if (!mTarget)
	{
		mVehicle->PickNextTarget();
	}
	if (mTarget)
	{
		mSimulationMovement->StartSplinePathMovement_Server(mTarget);
		mSimulationMovement->SetPaused(false);
	}
}

void AQPWheeledVehicleInfo::SetTarget(AQPTargetPoint* target)
{
	if (target != mTarget)
	{
		mTarget = target;
		if (!target)
		{
			mSimulationMovement->ResetTarget(true);
		}
	}
}

void AQPWheeledVehicleInfo::OnTargetDestroyed(const AQPTargetPoint* target)
{
	if (!HasAuthority() || target == mTarget)
	{
		mTarget = nullptr;
		mSimulationMovement->ResetTarget(true);
	}
}

// Meshes that are shown in place of the truck while it has no physics

void AQPWheeledVehicleInfo::SetSimulationVisible(bool isVisible)
{
	if (HasAuthority())
	{
		mIsSimulationVisible = isVisible;
		OnRep_IsSimulated();
	}
}

void AQPWheeledVehicleInfo::OnRep_IsSimulated()
{
	if (IsNetMode(NM_DedicatedServer))
	{
		return;
	}
	if (mIsSimulationVisible && mMeshes.IsEmpty())
	{
		CreateMeshes();
	}
	if (!HasAuthority() && !mIsFollowingPath)
	{
		// The client's copy of the truck may still be somewhere else.
		SetActorLocationAndRotation(mAuthoritativeLocation, mAuthoritativeRotation);
	}
	for (UMeshComponent* const mesh : mMeshes)
	{
		mesh->SetVisibility(mIsSimulationVisible);
	}
}

void AQPWheeledVehicleInfo::CreateMeshes()
{
	TArray<UMeshComponent*> templates;
	UQPBlueprintFunctionLibrary::GetAllMeshComponentsInClass(mVehicleClass, templates);
	for (UMeshComponent* const original : templates)
	{
		const FName name = UQPFactorySkinActorData::GetNameInActors(original);
		const USkeletalMeshComponent* const body = Cast<USkeletalMeshComponent>(original);
		const UStaticMeshComponent* const part = Cast<UStaticMeshComponent>(original);
		if (!body && !part)
		{
			continue;
		}
		UMeshComponent* mesh = nullptr;
		if (body)
		{
			USkeletalMeshComponent* const copy = NewObject<USkeletalMeshComponent>(this, name);
			copy->SetSkeletalMesh(body->GetSkeletalMeshAsset());
			mesh = copy;
		}
		else
		{
			UStaticMeshComponent* const copy = NewObject<UStaticMeshComponent>(this, name);
			copy->SetStaticMesh(part->GetStaticMesh());
			mesh = copy;
		}
		mesh->SetupAttachment(RootComponent);
		mesh->SetRelativeTransform(UQPBlueprintFunctionLibrary::GetTransformInActors(mVehicleClass, original));
		mesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		mesh->SetComponentTickEnabled(false);
		mesh->RegisterComponent();
		mMeshes.Add(mesh);
	}
	if (AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildings->mOnColorIndexChanged.AddUniqueDynamic(this, &AQPWheeledVehicleInfo::OnColorSlotChanged);
	}
	UpdateLooks();
	OnRep_IsGhosting();
}

void AQPWheeledVehicleInfo::SetCustomizationData(const FFactoryCustomizationData& customizationData)
{
	if (!(customizationData == mCustomizationData))
	{
		mCustomizationData = customizationData;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPWheeledVehicleInfo, mCustomizationData, this);
		UpdateLooks();
	}
}

void AQPWheeledVehicleInfo::UpdateLooks()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	AQPWheeledVehicle* const defaults = mVehicleClass.GetDefaultObject();
	if (mMeshes.IsEmpty() || !gameState || !defaults)
	{
		return;
	}
	mCustomizationData.Initialize(gameState);
	if (const TSubclassOf<UQPFactorySkinActorData> skins = defaults->GetFactorySkinClass_Native())
	{
		UQPFactorySkinActorData::ApplySkin(this, skins, mCustomizationData.SkinDesc, mVehicleClass);
	}
	ApplyMeshPrimitiveData(mCustomizationData);
}

void AQPWheeledVehicleInfo::ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData)
{
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, customizationData, customizationData.ColorSlot);
}

void AQPWheeledVehicleInfo::SetIsGhosting(bool isGhosting)
{
	if (isGhosting != mIsGhosting)
	{
		mIsGhosting = isGhosting;
		OnRep_IsGhosting();
	}
}

void AQPWheeledVehicleInfo::OnRep_IsGhosting()
{
	for (UMeshComponent* const mesh : mMeshes)
	{
		mIsGhosting ? UQPBlueprintFunctionLibrary::ShowOutline(mesh, EOutlineColor::OC_HOLOGRAM)
					: UQPBlueprintFunctionLibrary::HideOutline(mesh);
	}
}

// Map and compass. Only the server creates the map marker.

bool AQPWheeledVehicleInfo::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	return manager && manager->CreateAndAddNewRepresentation(this, false, UQPWheeledVehicleRepresentation::StaticClass());
}
