#include "BuildGun/QPBuildGunStateDismantle.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPDismantleModeDescriptor.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Components/SphereComponent.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPGameplayTags.h"
#include "HAL/IConsoleManager.h"
#include "InputActionValue.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

static TAutoConsoleVariable<float> DismantleInstigatorRadius(TEXT("QP.Lightweight.DismantleInstigatorRadius"), 1150.f,
	TEXT("The radius given to the dismantle instance converter created while in dismantle mode \n"), ECVF_Scalability);

void UQPBuildGunStateDismantle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPBuildGunStateDismantle, mPeekDismantleRefund);
}

bool UQPBuildGunStateDismantle::IsLocal() const
{
	return GetBuildGun()->IsLocalInstigator();
}

UQPInventoryComponent* UQPBuildGunStateDismantle::GetInventory() const
{
	return GetBuildGun()->GetInventory();
}

void UQPBuildGunStateDismantle::BeginState_Implementation()
{
	Super::BeginState_Implementation();
	GetBuildGun()->SetAllowRayWireMeshHit(true);
	if (IsLocal())
	{
		BeginConvertingInstances(DismantleInstigatorRadius.GetValueOnGameThread());
		mBlueprintProxyDetector = NewObject<USphereComponent>(GetBuildGun());
		mBlueprintProxyDetector->SetupAttachment(GetBuildGun()->GetRootComponent());
		mBlueprintProxyDetector->SetCollisionResponseToAllChannels(ECR_Ignore);
		mBlueprintProxyDetector->SetCollisionResponseToChannel(BlueprintProxyChannel, ECR_Overlap);
		mBlueprintProxyDetector->SetSphereRadius(GetBuildGun()->GetBuildGunRange());
		mBlueprintProxyDetector->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		mBlueprintProxyDetector->RegisterComponent();
	}
}

void UQPBuildGunStateDismantle::EndState_Implementation()
{
	ClearPendingSelectedActors();
	SetMultiDismantleState(false);
	SetDismantleClassFilter(nullptr);
	mBlueprintProxyVisualMeshes.Clear();
	if (USphereComponent* const detector = Exchange(mBlueprintProxyDetector, nullptr))
	{
		detector->DestroyComponent();
	}
	Super::EndState_Implementation();
}

void UQPBuildGunStateDismantle::ShowBlueprintProxies()
{
	if (IsBlueprintMode() && mBlueprintProxyDetector)
	{
		mBlueprintProxyVisualMeshes.Update({mBlueprintProxyDetector.Get()});
	}
	else
	{
		mBlueprintProxyVisualMeshes.Clear();
	}
}

// Modes

TSubclassOf<UQPBuildGunModeDescriptor> UQPBuildGunStateDismantle::GetInitialBuildGunMode_Implementation() const
{
	return mCurrentDismantleMode && mCurrentDismantleMode->IsChildOf<UQPDismantleModeDescriptor>() ? mCurrentDismantleMode
																								   : mDefaultDismantleMode;
}

void UQPBuildGunStateDismantle::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const
{
	if (mDefaultDismantleMode)
	{
		out_buildModes.AddUnique(mDefaultDismantleMode);
	}
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	const TSubclassOf<UQPRecipe> designer = UQPBlueprintSettings::Get()->mBlueprintDesignerRecipeClass.LoadSynchronous();
	if (mBlueprintDismantleMode && recipes && designer && recipes->IsRecipeAvailable(designer))
	{
		out_buildModes.AddUnique(mBlueprintDismantleMode);
	}
}

void UQPBuildGunStateDismantle::OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode)
{
	mCurrentDismantleMode = newMode;
	const UQPDismantleModeDescriptor* const mode = Cast<UQPDismantleModeDescriptor>(newMode.GetDefaultObject());
	mMaxNumPendingDismantleActors = mode ? mode->GetMultiDismantleLimit() : 0;
	if (mBlueprintProxyDetector)
	{
		mBlueprintProxyDetector->SetCollisionEnabled(
			newMode && newMode == mBlueprintDismantleMode ? ECollisionEnabled::QueryOnly : ECollisionEnabled::NoCollision);
	}
	// Clears the filter and the selection, because they only apply to the previous mode.
	SetDismantleClassFilter(nullptr);
	ClearPendingSelectedActors();
}

// Selection on the player's computer

void UQPBuildGunStateDismantle::TickState_Implementation(float deltaTime)
{
	if (mAnswerDeadline > 0 && GetWorld()->GetTimeSeconds() >= mAnswerDeadline)
	{
		StopWaitingForAnswer();
	}
	// While the player holds the button for dismantling, the selection does not change.
	if (!IsLocal() || GetBuildGunDelayPercentage() != 0)
	{
		return;
	}
	// Another player may have dismantled a selected actor.
	ClearStaleDismantleActors();
	ConvertInstancesAtAim();
	mCurrentlyAimedAtActor = GetBuildGun()->GetHitResult().GetActor();
	ShowBlueprintProxies();
	AActor* const target = FindTarget();
	if (!CanDismantleActor(target))
	{
		SetAimedAtActor(nullptr);
	}
	else if (mIsMultiDismantleActive && (mIsMultiDeselecting || !HasReachedMaxNumPendingDismantleActors()))
	{
		if (target != mCurrentlySelectedActor)
		{
			// Ends the highlight of mCurrentlySelectedActor, at which the player no longer aims. AddPendingDismantleActor handles `target`.
			SetAimedAtActor(nullptr);
		}
		AddPendingDismantleActor(target);
	}
	else
	{
		SetAimedAtActor(target);
	}
}

AActor* UQPBuildGunStateDismantle::FindTarget() const
{
	AActor* const target = IsBlueprintMode() ? AQPBlueprintProxy::Find(mCurrentlyAimedAtActor) : mCurrentlyAimedAtActor.Get();
	const AQPBuildable* const buildable = Cast<AQPBuildable>(target);
	AActor* const parent = buildable ? buildable->GetParentBuildableActor() : nullptr;
	return parent ? parent : target;
}

bool UQPBuildGunStateDismantle::CanDismantleActor(AActor* actor) const
{
	AQPBlueprintProxy* const blueprint = Cast<AQPBlueprintProxy>(actor);
	return FDismantleHelpers::IsDismantleable(actor) &&
		   (!mCurrentDismantleBlueprintFilter ||
			   (blueprint && blueprint->GetBlueprintDescriptor() == mCurrentDismantleBlueprintFilter)) &&
		   (!mCurrentDismantleClassFilter || actor->GetClass() == mCurrentDismantleClassFilter) &&
		   !IQPDismantleInterface::Execute_ShouldBlockDismantleSample(actor);
}

void UQPBuildGunStateDismantle::SetLookedAt(AActor* actor, bool isLookedAt) const
{
	AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	TArray<AActor*> all = FDismantleHelpers::GetChildren(actor);
	all.Add(actor);
	for (AActor* const each : all)
	{
		isLookedAt ? IQPDismantleInterface::Execute_StartIsLookedAtForDismantle(each, character)
				   : IQPDismantleInterface::Execute_StopIsLookedAtForDismantle(each, character);
	}
}

void UQPBuildGunStateDismantle::SetAimedAtActor(AActor* actor)
{
	if (actor == mCurrentlySelectedActor)
	{
		return;
	}
	if (IsValid(mCurrentlySelectedActor.Get()) && !mPendingDismantleActors.Contains(mCurrentlySelectedActor))
	{
		SetLookedAt(mCurrentlySelectedActor, false);
	}
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	mCurrentlySelectedActor = buildable && buildable->GetIsPendingDismantleRemoval() ? nullptr : actor;
	if (mCurrentlySelectedActor && !mPendingDismantleActors.Contains(mCurrentlySelectedActor))
	{
		SetLookedAt(mCurrentlySelectedActor, true);
	}
	ClearStaleDismantleActors();
	UpdatePeekDismantleRefunds();
}

FText UQPBuildGunStateDismantle::GetSelectedActorDisplayName() const
{
	return IsValid(mCurrentlySelectedActor.Get()) ? IQPDismantleInterface::Execute_GetDismantleDisplayName(
														mCurrentlySelectedActor, GetBuildGun()->GetInstigatorCharacter())
												  : FText::GetEmpty();
}

void UQPBuildGunStateDismantle::SetDismantleClassFilter(AActor* actorToFilter)
{
	const TSubclassOf<AActor> type = actorToFilter ? actorToFilter->GetClass() : nullptr;
	AQPBlueprintProxy* const proxy = Cast<AQPBlueprintProxy>(actorToFilter);
	UQPBlueprintDescriptor* const blueprint = proxy ? proxy->GetBlueprintDescriptor() : nullptr;
	if (!type && !mCurrentDismantleClassFilter)
	{
		return;
	}
	const bool isSame = type == mCurrentDismantleClassFilter && blueprint == mCurrentDismantleBlueprintFilter;
	mCurrentDismantleClassFilter = isSame ? nullptr : type;
	mCurrentDismantleBlueprintFilter = isSame ? nullptr : blueprint;
	OnDismantleFilterChanged.Broadcast(mCurrentDismantleClassFilter,
		GetBuiltWithDescriptor(mCurrentDismantleClassFilter ? actorToFilter : nullptr), mCurrentDismantleBlueprintFilter);
}

// Multi-selection

void UQPBuildGunStateDismantle::SetMultiDismantleState(bool isActive)
{
	if (Exchange(mIsMultiDismantleActive, isActive) != isActive)
	{
		mIsMultiDeselecting = isActive && mPendingDismantleActors.Contains(mCurrentlySelectedActor);
		OnMultiDismantleStateChanged.Broadcast(isActive);
	}
}

void UQPBuildGunStateDismantle::AddPendingDismantleActor(AActor* actor)
{
	check(actor);
	AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	// Skips actors that are already selected. When deselecting, skips actors that are not selected.
	if (mPendingDismantleActors.Contains(actor) != mIsMultiDeselecting ||
		(buildable && buildable->GetIsPendingDismantleRemoval()))
	{
		return;
	}
	if (buildable)
	{
		buildable->SetBlockCleanupOfTemporary(!mIsMultiDeselecting);
	}
	if (mIsMultiDeselecting)
	{
		mPendingDismantleActors.Remove(actor);
		SetLookedAt(actor, false);
	}
	else
	{
		mPendingDismantleActors.Add(actor);
		if (actor != mCurrentlySelectedActor)
		{
			SetLookedAt(actor, true);
		}
	}
	if (actor == mCurrentlySelectedActor)
	{
		mCurrentlySelectedActor = nullptr;
	}
	OnPendingDismantleActorsChanged.Broadcast();
	UpdatePeekDismantleRefunds();
}

void UQPBuildGunStateDismantle::ClearStaleDismantleActors()
{
	if (mPendingDismantleActors.RemoveAll([](const TObjectPtr<AActor>& actor) { return !IsValid(actor.Get()); }) > 0)
	{
		OnPendingDismantleActorsChanged.Broadcast();
		UpdatePeekDismantleRefunds();
	}
}

void UQPBuildGunStateDismantle::ClearPendingSelectedActors()
{
	if (!IsLocal())
	{
		return;
	}
	mIsClearingPendingActors = true;
	for (AActor* const actor : Exchange(mPendingDismantleActors, {}))
	{
		if (IsValid(actor))
		{
			SetLookedAt(actor, false);
			if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
			{
				buildable->SetBlockCleanupOfTemporary(false);
			}
		}
	}
	SetAimedAtActor(nullptr);
	OnPendingDismantleActorsChanged.Broadcast();
	mIsClearingPendingActors = false;
	UpdatePeekDismantleRefunds();
}

TArray<AActor*> UQPBuildGunStateDismantle::GetPendingDismantleActors() const
{
	if (mIsMultiDismantleActive)
	{
		return TArray<AActor*>(mPendingDismantleActors);
	}
	return mCurrentlySelectedActor ? TArray<AActor*>({mCurrentlySelectedActor}) : TArray<AActor*>();
}

int32 UQPBuildGunStateDismantle::GetNumPendingDismantleActors(bool includeAimedAtActor) const
{
	return mPendingDismantleActors.Num() +
		   (includeAimedAtActor && mCurrentlySelectedActor && !mPendingDismantleActors.Contains(mCurrentlySelectedActor));
}

bool UQPBuildGunStateDismantle::CanDismantle() const
{
	return HasAuthority() && !mPendingDismantleActors.IsEmpty() &&
		   !mPendingDismantleActors.ContainsByPredicate([](const TObjectPtr<AActor>& actor)
			   { return !FDismantleHelpers::IsDismantleable(actor) || !IQPDismantleInterface::Execute_CanDismantle(actor); });
}

void UQPBuildGunStateDismantle::GetDismantleDisqualifiers(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleResults) const
{
	TArray<AActor*> all(mPendingDismantleActors);
	all.AddUnique(mCurrentlySelectedActor);
	all.RemoveAll([](const AActor* actor) { return !FDismantleHelpers::IsDismantleable(actor); });
	FDismantleHelpers::AddChildren(all);
	for (AActor* const actor : all)
	{
		if (IQPDismantleInterface::Execute_SupportsDismantleDisqualifiers(actor))
		{
			IQPDismantleInterface::Execute_GetDismantleDisqualifiers(actor, out_dismantleResults, all);
		}
	}
}

void UQPBuildGunStateDismantle::OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	GetBuildGun()->GotoBuildState(recipe);
}

// Delay before the action

bool UQPBuildGunStateDismantle::CanBeginBuildGunDelay() const
{
	return IsValid(mCurrentlySelectedActor.Get()) ||
		   mPendingDismantleActors.ContainsByPredicate([](const TObjectPtr<AActor>& actor) { return IsValid(actor.Get()); });
}

void UQPBuildGunStateDismantle::BeginBuildGunDelay()
{
	Super::BeginBuildGunDelay();
	if (IsLocal())
	{
		OnStartDismantle();
	}
}

void UQPBuildGunStateDismantle::ResetBuildGunDelay()
{
	if (IsLocal() && GetBuildGunDelayPercentage() > 0)
	{
		OnStopDismantle();
	}
	Super::ResetBuildGunDelay();
}

// Input

void UQPBuildGunStateDismantle::BindInputActions(UQPEnhancedInputComponent* inputComponent)
{
	Super::BindInputActions(inputComponent);
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
	{
		inputComponent->BindActionByTag(tags.Equipment_BuildGun_DismantleState_ToggleMultiSelect, event, this,
			&UQPBuildGunStateDismantle::Input_DismantleMultiSelect);
	}
	inputComponent->BindActionByTag(tags.Equipment_BuildGun_DismantleState_SetDismantleFilter, ETriggerEvent::Triggered, this,
		&UQPBuildGunStateDismantle::Input_SelectBuildingForDismantleFilter);
}

void UQPBuildGunStateDismantle::Input_DismantleMultiSelect(const FInputActionValue& actionValue)
{
	SetMultiDismantleState(actionValue.IsNonZero());
}

void UQPBuildGunStateDismantle::Input_SelectBuildingForDismantleFilter(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		AActor* const target = FindTarget();
		SetDismantleClassFilter(FDismantleHelpers::IsDismantleable(target) ? target : nullptr);
	}
}
