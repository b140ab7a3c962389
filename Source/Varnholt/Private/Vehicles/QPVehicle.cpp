#include "Vehicles/QPVehicle.h"

#include "AIController.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/DamageEvents.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPDotReceiverComponent.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PhysicsVolume.h"
#include "Net/Replication.h"
#include "Progression/QPSchematicManager.h"
#include "Recipes/QPRecipe.h"
#include "Saving/SaveCustomVersion.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicleSubsystem.h"

AQPVehicle::AQPVehicle()
{
	mMesh = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("VehicleMesh"));
	mMesh->SetCollisionProfileName(TEXT("Vehicle"));
	mMesh->SetGenerateOverlapEvents(true);
	mMesh->SetCanEverAffectNavigation(false);
	SetRootComponent(mMesh);
	mDefaultAngularDamping = mMesh->GetAngularDamping();
	mDefaultLinearDamping = mMesh->GetLinearDamping();
	mHealthComponent = CreateDefaultSubobject<UQPHealthComponent>(TEXT("HealthComponent"));
	mHealthComponent->SetNetAddressable();
	AIControllerClass = nullptr;
	AutoPossessAI = EAutoPossessAI::Disabled;
}

void AQPVehicle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPVehicle, mIsSelfDriving);
	DOREPLIFETIME(AQPVehicle, mHealthComponent);
	DOREPLIFETIME(AQPVehicle, mIsSubmergedInWater);
	DOREPLIFETIME(AQPVehicle, mNetConstructionID);
	DOREPLIFETIME(AQPVehicle, mIsSimulated);
	DOREPLIFETIME(AQPVehicle, mMapText);
	DOREPLIFETIME(AQPVehicle, mCustomizationData);
	DOREPLIFETIME(AQPVehicle, mOwningPlayerState);
	DOREPLIFETIME(AQPVehicle, mMatchCustomizationDataWithPlayerState);
	DOREPLIFETIME_CONDITION(AQPVehicle, mBuiltWithRecipe, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPVehicle, mBuildEffectInstigator, COND_InitialOnly);
}

bool AQPVehicle::IsRelevancyOwnerFor(const AActor* replicatedActor, const AActor* actorOwner, const AActor* connectionActor) const
{
	return Super::IsRelevancyOwnerFor(replicatedActor, actorOwner, connectionActor) || (mDriver && actorOwner == mDriver);
}

void AQPVehicle::BeginPlay()
{
	if (HasAuthority())
	{
		mHealthComponent->SetIsReplicated(true);
	}
	mMesh->PhysicsVolumeChangedDelegate.AddUniqueDynamic(this, &AQPVehicle::UpdatePhysicsVolume);
	mHealthComponent->DeathDelegate.AddUniqueDynamic(this, &AQPVehicle::Died);
	mHealthComponent->OnTakeAnyDamageDelegate.AddUniqueDynamic(this, &AQPVehicle::OnTakeDamage);
	if (HasAuthority() && AIControllerClass)
	{
		mSelfDrivingController = CastChecked<AAIController>(GetWorld()->SpawnActor<AController>(AIControllerClass.Get()));
	}
	Super::BeginPlay();
	if (mBuildEffectInstigator)
	{
		ExecuteBuildEffect();
	}
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->AddVehicle(this);
	}
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::AddGainSignificanceObjectToSignificanceManager(this, this, mSignificanceRange);
	}
	if (AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildings->RemoveOwnPendingConstructionHologram(mNetConstructionID);
	}
	if (HasAuthority())
	{
		if (!mCustomizationData.SwatchDesc)
		{
			mCustomizationData.SwatchDesc = GetDefaultSwatchCustomizationOverride(this);
		}
		mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
		mCustomizationData.NeedsSkinUpdate = true;
		// Needed for vehicles from a save, whose owner is loaded without a call of SetOwningPlayerState.
		OnRep_OwningPlayerState(nullptr);
	}
	OnRep_CustomColorData();
	OnIsSimulatedChanged();
}

void AQPVehicle::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	mMesh->PhysicsVolumeChangedDelegate.RemoveAll(this);
	mHealthComponent->DeathDelegate.RemoveAll(this);
	mHealthComponent->OnTakeAnyDamageDelegate.RemoveAll(this);
	if (IsValid(mSelfDrivingController.Get()))
	{
		mSelfDrivingController->Destroy();
	}
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::RemoveGainSignificanceObjectFromSignificanceManager(this, this);
	}
}

void AQPVehicle::Destroyed()
{
	AQPVehicleSubsystem* const vehicles = GetWorld()->bIsTearingDown ? nullptr : AQPVehicleSubsystem::Get(GetWorld());
	if (vehicles)
	{
		vehicles->RemoveVehicle(this);
	}
	Super::Destroyed();
}

void AQPVehicle::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	const AController* const controller = GetController();
	if (controller && controller->IsLocalPlayerController() && !controller->IsLookInputIgnored())
	{
		UpdateCamera(deltaSeconds);
	}
	if (HasAuthority() && mIsInWaterVolume)
	{
		UpdateSubmergedInWater(deltaSeconds);
	}
	else if (HasAuthority() && mIsSubmergedInWater)
	{
		SubmergedInWaterUpdated(false);
	}
	mPushedCharacters.Reset();
}

void AQPVehicle::DestroyVehicle()
{
	Destroy();
}

// Saving and loading the pose and velocity of each bone

void AQPVehicle::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (archive.IsSaveGame())
	{
		SerializeBones(archive);
	}
}

void AQPVehicle::SerializeBones(FArchive& archive)
{
	mStoredPhysicsData.Reset();
	if (archive.IsSaving())
	{
		TArray<FName> bones;
		mMesh->GetBoneNames(bones);
		for (const FName bone : bones)
		{
			FVehiclePhysicsData data{.BoneName = bone};
			if (mMesh->GetRigidBodyState(data.BodyState, bone))
			{
				mStoredPhysicsData.Add(data);
			}
		}
	}
	int32 count = mStoredPhysicsData.Num();
	archive << count;
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		FVehiclePhysicsData& data = archive.IsSaving() ? mStoredPhysicsData[index] : mStoredPhysicsData.AddDefaulted_GetRef();
		FRigidBodyState& state = data.BodyState;
		archive << data.BoneName << state.Position << state.Quaternion << state.AngVel << state.LinVel << state.Flags;
	}
}

void AQPVehicle::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	for (FVehiclePhysicsData& data : Exchange(mStoredPhysicsData, {}))
	{
		data.BodyState.Flags |= FRigidBodyState::NeedsUpdate;
		mMesh->SetRigidBodyReplicatedTarget(data.BodyState, data.BoneName);
	}
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (saveVersion < FSaveCustomVersion::RecipesOfVehicles && !mBuiltWithRecipe && schematics)
	{
		mBuiltWithRecipe = schematics->FixupSave_FindBuiltByRecipe(this);
	}
}

bool AQPVehicle::CanDriverEnter(AQPCharacterPlayer* character) const
{
	return !mIsPendingDismantle && Super::CanDriverEnter(character);
}

bool AQPVehicle::DriverEnter(AQPCharacterPlayer* driver)
{
	if (!Super::DriverEnter(driver))
	{
		return false;
	}
	if (!IsValid(mDOTReceiverComponent.Get()))
	{
		mDOTReceiverComponent = NewObject<UQPDotReceiverComponent>(this);
		mDOTReceiverComponent->RegisterComponent();
	}
	if (Exchange(mIsSelfDriving, false))
	{
		UpdatePlayerStatus();
	}
	return true;
}

bool AQPVehicle::DriverLeave(bool keepDriving)
{
	if (!Super::DriverLeave(keepDriving))
	{
		return false;
	}
	if (UQPDotReceiverComponent* const receiver = Exchange(mDOTReceiverComponent, nullptr); IsValid(receiver))
	{
		receiver->DestroyComponent();
	}
	mIsSelfDriving = false;
	return true;
}

void AQPVehicle::KickAllPlayers()
{
	if (HasAuthority())
	{
		DriverLeave();
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("%s::KickAllPlayers(), must be called on server."), *GetName());
	}
}

bool AQPVehicle::CanSelfDriverEnter(AAIController*) const
{
	return !mIsPendingDismantle && !IsValid(mDriver.Get()) && !GetController();
}

bool AQPVehicle::SelfDriverEnter(AAIController* controller)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("%s::SelfDriverEnter(), must be called on server."), *GetName());
		return false;
	}
	if (!CanSelfDriverEnter(controller))
	{
		UE_LOG(LogGame, Log, TEXT("%s::SelfDriverEnter(), self-driver could not enter."), *GetName());
		return false;
	}
	if (!IsValid(mSelfDrivingController.Get()))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::SelfDriverEnter(), no controller spawned."), *GetName());
		return false;
	}
	mIsSelfDriving = true;
	mSelfDrivingController->Possess(this);
	SetDriving(true);
	return true;
}

void AQPVehicle::OnDrivingStatusChanged()
{
	Super::OnDrivingStatusChanged();
	mIsDriving ? ReceiveOnVehicleStartup() : ReceiveOnVehicleShutDown();
}

void AQPVehicle::SetSimulated(bool isSimulated)
{
	const bool isNow = !mForceRealMode && (mForceSimulationMode || isSimulated);
	if (HasAuthority() && isNow != mIsSimulated)
	{
		mIsSimulated = isNow;
		OnIsSimulatedChanged();
	}
}

void AQPVehicle::SetForceSimulationMode(bool isForced)
{
	mForceSimulationMode = isForced;
	SetSimulated(mIsSimulated);
}

void AQPVehicle::SetForceRealMode(bool isForced)
{
	mForceRealMode = isForced;
	SetSimulated(mIsSimulated);
}

float AQPVehicle::TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	const UClass* const type = damageEvent.DamageTypeClass;
	if (type && IsValid(mDriver.Get()) &&
		mDamageTypesRedirectedToDriver.ContainsByPredicate(
			[type](const TSubclassOf<UQPDamageType>& redirected) { return redirected && type->IsChildOf(redirected); }))
	{
		const TGuardValue<bool> passing(mIsHurtingDriver, true);
		mDriver->TakeDamage(amount, damageEvent, eventInstigator, damageCauser);
	}
	return 0.f;
}

void AQPVehicle::OnTakeDamage(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	NotifyOnTakeDamage(damagedActor, damage, damageType, instigatedBy, damageCauser);
}

void AQPVehicle::Died(AActor* thisActor)
{
	if (HasAuthority())
	{
		KickAllPlayers();
	}
	DestroyVehicle();
	ReceiveDied(thisActor);
}

void AQPVehicle::UpdatePhysicsVolume(APhysicsVolume* volume)
{
	mIsInWaterVolume = volume && volume->bWaterVolume;
}

void AQPVehicle::UpdateSubmergedInWater(float deltaSeconds)
{
	constexpr float SecondsUntilDry = 1.f;
	const APhysicsVolume* const water = mMesh->GetPhysicsVolume();
	const bool isSubmerged = water && mDisabledByWaterLocations.ContainsByPredicate([&](const FVector& place)
										  { return water->EncompassesPoint(GetActorTransform().TransformPosition(place)); });
	if (isSubmerged != mIsSubmergedInWater && (isSubmerged || mSubmergedCooldown <= 0.f))
	{
		SubmergedInWaterUpdated(isSubmerged);
	}
	if (isSubmerged)
	{
		mSubmergedCooldown = SecondsUntilDry;
		// Compensates for gravity, so that the vehicle does not sink.
		mMesh->AddForce(FVector(0, 0, -GetWorld()->GetGravityZ()), NAME_None, true);
	}
	else
	{
		mSubmergedCooldown = FMath::Max(mSubmergedCooldown - deltaSeconds, 0.f);
	}
}

void AQPVehicle::SubmergedInWaterUpdated(bool isSubmerged)
{
	check(isSubmerged != mIsSubmergedInWater);
	mIsSubmergedInWater = isSubmerged;
	mMesh->SetAngularDamping(isSubmerged ? mSubmergedAngularDamping : mDefaultAngularDamping);
	mMesh->SetLinearDamping(isSubmerged ? mSubmergedLinearDamping : mDefaultLinearDamping);
	if (isSubmerged && !mIsSelfDriving)
	{
		KickAllPlayers();
	}
}
