#include "BuildGun/QPBuildGunStateBuild.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "HAL/IConsoleManager.h"
#include "Holograms/QPHologramBuildModeDescriptor.h"
#include "Items/QPBuildDescriptor.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPGameUserSettings.h"
#include "TimerManager.h"
#include "UObject/CoreNet.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

static TAutoConsoleVariable<bool> DebugServerHologramCorrection(TEXT("QPBuildGunBuild.DebugServerHologramCorrection"), false,
	TEXT("When set to 1, makes the server stop simulating the hologram placement, and trust the client building the hologram to "
		 "replicate the correct data using the construction message."),
	ECVF_Cheat);
static TAutoConsoleVariable<float> DebugPendingConstruction(TEXT("QPBuildGunBuild.DebugPendingConstruction"), 0.f,
	TEXT("When set to a value above zero, allows delaying the construction of the hologram on the server side to be able to "
		 "verify the state of the pending construction hologram."),
	ECVF_Cheat);
static TAutoConsoleVariable<float> HoldTimeHologramLocking(TEXT("qp.HoldTimeHologramLocking"), 0.3f,
	TEXT("Used to decide how long build can be hold to enable Holo locking."), ECVF_Cheat);
static TAutoConsoleVariable<float> HologramInstanceConverterRadius(TEXT("QP.Lightweight.HologramInstanceConverterRadius"), 1150.f,
	TEXT("The radius each hologram has to convert Lightweight Buildable instances into full buildable actors."));

// Option IDs of the player's settings
static const TCHAR* const BuildOnRelease = TEXT("QP.UsingOnReleaseBuilding");
static const TCHAR* const AutomaticClearance = TEXT("QP.UsingAutoCleranceOn");
static const TCHAR* const RotationMode = TEXT("QP.HologramRotationMode");
static const TCHAR* const RotationOffset = TEXT("QP.HologramRotationMode.PlayerOffset");

void UQPBuildGunStateBuild::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPBuildGunStateBuild, mIsUsingPressAndReleaseAsBuildSteps);
}

bool UQPBuildGunStateBuild::IsLocal() const
{
	return GetBuildGun()->IsLocalInstigator();
}

bool UQPBuildGunStateBuild::IsCopyOfRemotePlayer() const
{
	return HasAuthority() && !IsLocal();
}

UQPInventoryComponent* UQPBuildGunStateBuild::GetInventory() const
{
	return GetBuildGun()->GetInventory();
}

void UQPBuildGunStateBuild::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	BeginConvertingInstances(HologramInstanceConverterRadius.GetValueOnGameThread());
	ChangeGuidelineSnapMode(false);
	if (!HasAuthority())
	{
		Server_SetUseAutomaticClearanceSnapping(mUseAutomaticClearanceSnapping);
	}
	if (const TSubclassOf<UQPRecipe> recipe = Exchange(mPendingRecipe, nullptr))
	{
		SetActiveRecipe(recipe);
	}
}

void UQPBuildGunStateBuild::EndState_Implementation()
{
	if (mHologram)
	{
		OnHologramLockStateChanged(mHologram, false);
	}
	mNudgeInput = FVector::ZeroVector;
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(mNudgeTimerHandle);
	}
	SetUpgradedActor(nullptr);
	SetActiveRecipe(nullptr);
	mIsPrimaryFireHeld = false;
	mIsHotbarSampleHeld = false;
	Super::EndState_Implementation();
}

// Recipe and blueprint

TSubclassOf<UQPItemDescriptor> UQPBuildGunStateBuild::GetDescriptor() const
{
	return mActiveRecipe ? UQPRecipe::GetDescriptorForRecipe(mActiveRecipe) : nullptr;
}

bool UQPBuildGunStateBuild::IsBlueprintRecipe(TSubclassOf<UQPRecipe> recipe)
{
	return recipe && recipe == UQPBlueprintSettings::Get()->mBlueprintRecipeClass.Get();
}

void UQPBuildGunStateBuild::SetActiveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor)
{
	mActiveBlueprintDescriptor = descriptor && descriptor->GetRecipeRequirementsAreMet() ? descriptor : nullptr;
	if (mActiveBlueprintDescriptor)
	{
		mLastBlueprintDescriptor = mActiveBlueprintDescriptor;
	}
	else if (descriptor)
	{
		UE_LOG(LogGame, Warning, TEXT("Cannot load blueprint, missing Recipe Requirements!"));
	}
}

void UQPBuildGunStateBuild::SetActiveRecipe(TSubclassOf<UQPRecipe> recipe)
{
	// All blueprints share one recipe, so the same recipe may stand for another blueprint.
	if (recipe == mActiveRecipe && !IsBlueprintRecipe(recipe))
	{
		return;
	}
	if (!IsActive())
	{
		mPendingRecipe = recipe;
		return;
	}
	AQPHologram* const old = Exchange(mHologram, nullptr);
	const int32 playerRelativeRotation = mPlayerRelativeRotation;
	mNearbyClearance.Clear();
	mActiveRecipe = recipe;
	if (recipe)
	{
		mLastRecipe = recipe;
		SpawnHologram();
		if (IsValid(mHologram.Get()) && IsValid(old))
		{
			mHologram->ReplaceHologram(old, true);
		}
		GetBuildGun()->SetAllowRayClearanceHit(false);
		GetBuildGun()->SetAllowRayBlueprintProxyHit(false);
	}
	if (old)
	{
		// Keeps the player-relative rotation of the old preview.
		mPlayerRelativeRotation = playerRelativeRotation;
		RemoveHologram(old);
	}
	OnActiveDescriptorChanged();
	GetBuildGun()->mOnRecipeChanged.Broadcast(recipe);
	if (AQPPlayerState* const playerState = recipe ? GetPlayerState() : nullptr)
	{
		playerState->RemoveRecipe(recipe);
	}
}

void UQPBuildGunStateBuild::OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	GetBuildGun()->GotoBuildState(recipe);
}

bool UQPBuildGunStateBuild::IsValidBuildingSample(AQPBuildable* buildable) const
{
	return Super::IsValidBuildingSample(buildable) && buildable->GetBuiltWithRecipe() != mActiveRecipe;
}

bool UQPBuildGunStateBuild::IsValidVehicleSample(const AQPVehicle* vehicle) const
{
	return Super::IsValidVehicleSample(vehicle) && vehicle->GetBuiltWithRecipe() != mActiveRecipe;
}

TArray<FItemAmount> UQPBuildGunStateBuild::GetHologramCost() const
{
	if (!mHologram)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%d) %s::GetHologramCost failed cause no hologram spawned."),
			int32(GetBuildGun()->GetNetMode()), *GetName());
		return {};
	}
	return GetBuildGun()->IsBuildingFree() ? TArray<FItemAmount>() : mHologram->GetCost(true);
}

// Preview

void UQPBuildGunStateBuild::SpawnHologram()
{
	const TSubclassOf<UQPItemDescriptor> descriptor = GetDescriptor();
	if (!descriptor || !descriptor->IsChildOf<UQPBuildDescriptor>())
	{
		return;
	}
	if (IsCopyOfRemotePlayer() && IsPlacingBlueprint() && !HasTimeForPreviews())
	{
		// While the player switches blueprints quickly, the server spawns no previews. It spawns one when the player builds.
		return;
	}
	AQPBuildGun* const gun = GetBuildGun();
	mHologram = AQPHologram::SpawnHologramFromRecipe(mActiveRecipe, gun, gun->GetHitResult().Location, gun->GetInstigator());
	if (!mHologram)
	{
		return;
	}
	CountBlueprint();
	// Spawns temporary actors for lightweight buildings around the preview.
	if (AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		instances->AddInstanceConverterInstigator(
			HologramInstanceConverterRadius.GetValueOnGameThread(), mHologram, mHologram->GetActorTransform());
	}
	mHologram->SetSnapToGuideLines(mIsSnappingToGuideLines);
	mHologram->SetScrollRotateValue(mScrollRotation);
	mHologram->SetUseAutomaticBuildClearanceOverlapSnapp(mUseAutomaticClearanceSnapping);
	mPlayerRelativeRotation = 0;
	ApplyPlayerRelativeRotation(1);
	if (IsLocal())
	{
		gun->SetCurrentBuildGunMode(GetInitialBuildGunMode());
	}
	OnHologramLockStateChanged(mHologram, mHologram->IsHologramLocked());
}

void UQPBuildGunStateBuild::RemoveHologram(AQPHologram* hologram)
{
	mScrollRotation = hologram->GetScrollRotateValue() - mPlayerRelativeRotation;
	hologram->OnInvalidHitResult();
	hologram->SetActorHiddenInGame(true);
	hologram->Destroy();
}

void UQPBuildGunStateBuild::RenewHologram()
{
	if (IsValid(mHologram.Get()) && mHologram->PrepareForNext())
	{
		return;
	}
	if (AQPHologram* const old = Exchange(mHologram, nullptr))
	{
		mNearbyClearance.Clear();
		RemoveHologram(old);
		SpawnHologram();
	}
}

void UQPBuildGunStateBuild::ResetHologram()
{
	if (mHologram && IsLocal())
	{
		OnResetHologram();
	}
	RenewHologram();
}

void UQPBuildGunStateBuild::ApplyPlayerRelativeRotation(int32 minimumMode)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	if (!mHologram || !IsLocal() || !character || !settings || settings->GetIntOptionValue(RotationMode) < minimumMode)
	{
		return;
	}
	double yaw = character->GetBaseAimRotation().Yaw + settings->GetIntOptionValue(RotationOffset);
	if (const double step = mHologram->GetRotationStep())
	{
		yaw = FMath::GridSnap(yaw, step);
	}
	const int32 rotation = FMath::RoundToInt(yaw);
	mHologram->SetScrollRotateValue(mHologram->GetScrollRotateValue() + rotation - mPlayerRelativeRotation);
	mPlayerRelativeRotation = rotation;
}

void UQPBuildGunStateBuild::TickState_Implementation(float deltaTime)
{
	// Seconds for which the preview stays still after the button was pressed. Short presses then build where the player aimed.
	constexpr float steadyHoldTime = 0.15f;

	if (mIsPrimaryFireHeld)
	{
		mPrimaryFireHoldTime += deltaTime;
		if (UQPBlueprintFunctionLibrary::IsUsingController(this) &&
			mPrimaryFireHoldTime >= HoldTimeHologramLocking.GetValueOnGameThread())
		{
			ToggleHologramPositionLock();
			mIsPrimaryFireHeld = false;
		}
	}
	ConvertInstancesAtAim();
	const bool isSimulated = !IsCopyOfRemotePlayer() || !DebugServerHologramCorrection.GetValueOnGameThread();
	if (IsValid(mHologram.Get()) && isSimulated)
	{
		if (!mIsUsingPressAndReleaseAsBuildSteps || !mIsPrimaryFireHeld || mPrimaryFireHoldTime > steadyHoldTime)
		{
			AQPBuildGun* const gun = GetBuildGun();
			gun->SetAllowRayClearanceHit(mHologram->HasClearance() && mHologram->UsesBuildClearanceOverlapSnapping() &&
										 (mIsSnappingToGuideLines || mUseAutomaticClearanceSnapping));
			gun->SetAllowRayWireMeshHit(mHologram->ShouldBuildGunHitWireMeshes());
			gun->SetAllowRayBlueprintProxyHit(mHologram->ShouldBuildGunHitBlueprintProxies());
			mHologram->ResetConstructDisqualifiers();
			PlaceHologram(gun->GetHitResult());
			ApplyPlayerRelativeRotation(2);
			mHologram->ValidatePlacementAndCost(GetInventory());
		}
	}
	if (IsLocal())
	{
		mNearbyClearance.Update(mIsSnappingToGuideLines);
	}
}

void UQPBuildGunStateBuild::PlaceHologram(const FHitResult& hitResult)
{
	if (mHologram->IsHologramLocked())
	{
		mHologram->PreHologramPlacement(hitResult);
		mHologram->SetHologramNudgeLocation();
		mHologram->PostHologramPlacement(hitResult);
	}
	else
	{
		const bool isAtClearance = GetBuildGun()->IsRayClearanceHitAllowed() && Cast<AQPBuildable>(hitResult.GetActor());
		const bool isVisible = mHologram->IsValidHitResult(hitResult) || isAtClearance;
		mHologram->SetActorHiddenInGame(!isVisible);
		if (isVisible)
		{
			mHologram->PreHologramPlacement(hitResult);
			if (!mHologram->TryUpgrade(hitResult) && !mHologram->TrySnapToActor(hitResult))
			{
				mHologram->SetHologramLocationAndRotation(hitResult);
			}
			mHologram->PostHologramPlacement(hitResult);
		}
		else
		{
			mHologram->OnInvalidHitResult();
		}
	}
	SetUpgradedActor(mHologram->IsHidden() ? nullptr : mHologram->GetUpgradedActor());
}

/** Hides the components instead of the actor, because the hidden state of an actor is replicated to other players. */
void UQPBuildGunStateBuild::HideUpgradedActor()
{
	if (!IsValid(mUpgradedActor.Get()))
	{
		return;
	}
	// Skips components that are already hidden, because they must not be shown again later.
	mUpgradedActor->ForEachComponent<USceneComponent>(false,
		[this](USceneComponent* component)
		{
			if (!component->bHiddenInGame)
			{
				component->SetHiddenInGame(true);
				mHiddenForUpgrade.Add(component);
			}
		});
	if (AQPBuildable* const buildable = Cast<AQPBuildable>(mUpgradedActor.Get()))
	{
		buildable->ToggleInstanceVisibility(false);
	}
}

void UQPBuildGunStateBuild::ShowUpgradedActor()
{
	const TArray<TWeakObjectPtr<USceneComponent>> hidden = Exchange(mHiddenForUpgrade, {});
	for (const TWeakObjectPtr<USceneComponent>& component : hidden)
	{
		if (component.IsValid())
		{
			component->SetHiddenInGame(false);
		}
	}
	AQPBuildable* const buildable = Cast<AQPBuildable>(mUpgradedActor.Get());
	if (!hidden.IsEmpty() && IsValid(buildable))
	{
		buildable->ToggleInstanceVisibility(true);
	}
}

void UQPBuildGunStateBuild::SetUpgradedActor(AActor* actor)
{
	if (actor != mUpgradedActor && (!actor || actor->Implements<UQPDismantleInterface>()))
	{
		ShowUpgradedActor();
		mUpgradedActor = actor;
		if (IsLocal())
		{
			HideUpgradedActor();
		}
	}
}

// Build steps

void UQPBuildGunStateBuild::PrimaryFire_Implementation()
{
	mPrimaryFireHoldTime = 0;
	mIsPrimaryFireHeld = IsLocal();
	// With a gamepad, holding the button locks the preview. The build step is therefore taken when the button is released.
	if (!mIsPrimaryFireHeld || !UQPBlueprintFunctionLibrary::IsUsingController(this))
	{
		Super::PrimaryFire_Implementation();
		DoBuildStep(false);
	}
}

void UQPBuildGunStateBuild::PrimaryFireRelease_Implementation()
{
	if (Exchange(mIsPrimaryFireHeld, false))
	{
		if (UQPBlueprintFunctionLibrary::IsUsingController(this))
		{
			DoBuildStep(false);
		}
		else if (mIsUsingPressAndReleaseAsBuildSteps)
		{
			DoBuildStep(true);
		}
	}
}

void UQPBuildGunStateBuild::DoBuildStep(bool isInputFromARelease)
{
	const bool isInTheWay = IsValid(mUpgradedActor.Get()) && !IQPDismantleInterface::Execute_CanDismantle(mUpgradedActor);
	if (!IsValid(mHologram.Get()) || isInTheWay)
	{
		return;
	}
	mHologram->ValidatePlacementAndCost(GetInventory());
	if (!mHologram->CanTakeNextBuildStep())
	{
		return;
	}
	const bool isFinished = mHologram->DoMultiStepPlacement(isInputFromARelease);
	OnMultiStepPlacement(isFinished);
	mHologram->LockHologramPosition(false);
	if (isFinished && IsLocal())
	{
		SendConstruction();
	}
}

void UQPBuildGunStateBuild::SendConstruction()
{
	mIsPrimaryFireHeld = false;
	mHologram->SetIsPendingToBeConstructed(true);
	AQPBuildGun* const gun = GetBuildGun();
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	check(buildables);

	FConstructHologramMessage message;
	message.ConstructionID = buildables->GetNewNetConstructionID();
	message.Recipe = mActiveRecipe;
	message.UpgradeActor = mUpgradedActor;
	if (HasAuthority())
	{
		Server_ConstructHologram(message.ConstructionID, message);
		return;
	}
	buildables->SpawnPendingConstructionHologram(message.ConstructionID, mHologram, gun);

	constexpr int64 usualBits = 1024;
	mHologram->PreConstructMessageSerialization();
	FNetBitWriter bits(gun->GetPlayersPackageMap(), usualBits);
	FQPPendingConstructionHologramArchive archive(bits, mHologram);
	mHologram->SerializeConstructMessage(archive, message.ConstructionID);
	message.NumBits = bits.GetNumBits();
	message.SerializedHologramData.Append(bits.GetData(), int32(bits.GetNumBytes()));

	const float delay = DebugPendingConstruction.GetValueOnGameThread();
	if (delay > 0)
	{
		FTimerHandle timer;
		const auto send = [this, message]() { Server_ConstructHologram(message.ConstructionID, message); };
		GetWorld()->GetTimerManager().SetTimer(timer, FTimerDelegate::CreateWeakLambda(this, send), delay, false);
	}
	else
	{
		Server_ConstructHologram(message.ConstructionID, message);
	}
	SetUpgradedActor(nullptr);
	RenewHologram();
}

void UQPBuildGunStateBuild::SecondaryFire_Implementation()
{
	Super::SecondaryFire_Implementation();
	if (IsValid(mHologram.Get()) && mHologram->IsChanged())
	{
		if (!mHologram->HandleReset())
		{
			ResetHologram();
		}
	}
	else if (IsLocal())
	{
		if (Cast<AQPBlueprintHologram>(mHologram.Get()))
		{
			GetBuildGun()->SetMenuStateSection(EMenuStateSection::MSS_BLUEPRINT, true);
		}
		GetBuildGun()->GotoMenuState();
	}
}

void UQPBuildGunStateBuild::Scroll_Implementation(int32 delta)
{
	Super::Scroll_Implementation(delta);
	if (IsValid(mHologram.Get()))
	{
		mHologram->Scroll(delta);
	}
}

// Build modes

void UQPBuildGunStateBuild::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const
{
	if (IsValid(mHologram.Get()))
	{
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
		mHologram->GetSupportedBuildModes(modes);
		for (const TSubclassOf<UQPHologramBuildModeDescriptor>& mode : modes)
		{
			out_buildModes.Add(mode.Get());
		}
	}
}

TSubclassOf<UQPHologramBuildModeDescriptor> UQPBuildGunStateBuild::GetLastBuildModeForCategory(
	EHologramBuildModeCategory category, TSubclassOf<AActor> buildableClass) const
{
	return category != EHologramBuildModeCategory::HBMC_ActorClass
			   ? mLastBuildModeByCategory.FindRef(category)
			   : mLastBuildModeByClass.FindRef(UQPBlueprintFunctionLibrary::FindNativeClass(buildableClass));
}

TSubclassOf<UQPBuildGunModeDescriptor> UQPBuildGunStateBuild::GetInitialBuildGunMode_Implementation() const
{
	if (!IsValid(mHologram.Get()))
	{
		return nullptr;
	}
	const TSubclassOf<UQPHologramBuildModeDescriptor> last =
		GetLastBuildModeForCategory(mHologram->GetBuildModeCategory(), mHologram->GetActorClass());
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> supported;
	mHologram->GetSupportedBuildModes(supported);
	return last && supported.Contains(last) ? last.Get() : mHologram->GetDefaultBuildGunMode().Get();
}

void UQPBuildGunStateBuild::OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode)
{
	if (!IsValid(mHologram.Get()))
	{
		return;
	}
	const TSubclassOf<UQPHologramBuildModeDescriptor> mode = newMode.Get();
	mHologram->OnBuildModeChanged(mode);
	if (!mode)
	{
		return;
	}
	if (mHologram->GetBuildModeCategory() != EHologramBuildModeCategory::HBMC_ActorClass)
	{
		mLastBuildModeByCategory.Add(mHologram->GetBuildModeCategory(), mode);
	}
	else
	{
		mLastBuildModeByClass.Add(UQPBlueprintFunctionLibrary::FindNativeClass(mHologram->GetActorClass()), mode);
	}
}

float UQPBuildGunStateBuild::GetBuildGunRangeOverride_Implementation() const
{
	return IsValid(mHologram.Get()) ? mHologram->GetBuildGunRangeOverride() : -1.f;
}

// Settings

void UQPBuildGunStateBuild::HookUpUserSettings()
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	FOptionUpdated listener;
	listener.BindDynamic(this, &UQPBuildGunStateBuild::OnUserSettingsUpdated);
	for (const TCHAR* const option : {AutomaticClearance, BuildOnRelease})
	{
		settings->SubscribeToDynamicOptionUpdate(option, listener);
	}
	OnUserSettingsUpdated(FString());
}

void UQPBuildGunStateBuild::OnUserSettingsUpdated(FString)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	mIsUsingPressAndReleaseAsBuildSteps = settings->GetBoolOptionValue(BuildOnRelease);
	mUseAutomaticClearanceSnapping = settings->GetBoolOptionValue(AutomaticClearance);
	if (IsValid(mHologram.Get()))
	{
		mHologram->SetUseAutomaticBuildClearanceOverlapSnapp(mUseAutomaticClearanceSnapping);
	}
	if (!HasAuthority())
	{
		Server_SetUseAutomaticClearanceSnapping(mUseAutomaticClearanceSnapping);
	}
}

void UQPBuildGunStateBuild::Server_SetUseAutomaticClearanceSnapping_Implementation(bool enabled)
{
	mUseAutomaticClearanceSnapping = enabled;
	if (IsValid(mHologram.Get()))
	{
		mHologram->SetUseAutomaticBuildClearanceOverlapSnapp(enabled);
	}
}
