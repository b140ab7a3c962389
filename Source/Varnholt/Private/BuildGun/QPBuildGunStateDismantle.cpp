#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPDismantleModeDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "HAL/IConsoleManager.h"
#include "InputActionValue.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "BuildGun/QPBuildGunModeDescriptor.h"
#include "Recipes/QPRecipe.h"

static TAutoConsoleVariable<float> DismantleInstigatorRadius(TEXT("QP.Lightweight.DismantleInstigatorRadius"), 1150.f,
	TEXT("The radius given to the dismantle instance converter created while in dismantle mode \n"), ECVF_Scalability);

static bool IsDismantleable(const AActor* actor)
{
	return IsValid(actor) && actor->Implements<UQPDismantleInterface>();
}

static TArray<AActor*> GetChildren(const AActor* actor)
{
	TArray<AActor*> children;
	IQPDismantleInterface::Execute_GetChildDismantleActors(actor, children);
	children.RemoveAll([](const AActor* child) { return !IsDismantleable(child); });
	return children;
}

/** Adds all that goes with them, and what goes with that. */
static void AddChildren(TArray<AActor*>& actors)
{
	TSet<AActor*> known(actors);
	for (int32 index = 0; index < actors.Num(); ++index)
	{
		for (AActor* const child : IsDismantleable(actors[index]) ? GetChildren(actors[index]) : TArray<AActor*>())
		{
			bool isKnown;
			known.Add(child, &isKnown);
			if (!isKnown)
			{
				actors.Add(child);
			}
		}
	}
}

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
	}
}

void UQPBuildGunStateDismantle::EndState_Implementation()
{
	ClearPendingSelectedActors();
	SetMultiDismantleState(false);
	SetDismantleClassFilter(nullptr);
	Super::EndState_Implementation();
}

// Modes.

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
}

void UQPBuildGunStateDismantle::OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode)
{
	mCurrentDismantleMode = newMode;
	const UQPDismantleModeDescriptor* const mode = Cast<UQPDismantleModeDescriptor>(newMode.GetDefaultObject());
	mMaxNumPendingDismantleActors = mode ? mode->GetMultiDismantleLimit() : 0;
	ClearPendingSelectedActors();
}

// Choosing, on the player's own machine.

void UQPBuildGunStateDismantle::TickState_Implementation(float deltaTime)
{
	// Whoever holds the button means what they pointed at when they pressed it.
	if (!IsLocal() || GetBuildGunDelayPercentage() != 0)
	{
		return;
	}
	ConvertInstancesAtAim();
	mCurrentlyAimedAtActor = GetBuildGun()->GetHitResult().GetActor();
	AActor* target = mCurrentlyAimedAtActor;
	const AQPBuildable* const buildable = Cast<AQPBuildable>(target);
	if (AActor* const parent = buildable ? buildable->GetParentBuildableActor() : nullptr)
	{
		target = parent;
	}
	if (!CanDismantleActor(target))
	{
		SetAimedAtActor(nullptr);
	}
	else if (mIsMultiDismantleActive && (mIsMultiDeselecting || !HasReachedMaxNumPendingDismantleActors()))
	{
		if (target != mCurrentlySelectedActor)
		{
			// The player has turned away from it since the key went down.
			SetAimedAtActor(nullptr);
		}
		AddPendingDismantleActor(target);
	}
	else
	{
		SetAimedAtActor(target);
	}
}

bool UQPBuildGunStateDismantle::CanDismantleActor(const AActor* actor) const
{
	return IsDismantleable(actor) && (!mCurrentDismantleClassFilter || actor->GetClass() == mCurrentDismantleClassFilter) &&
		   !IQPDismantleInterface::Execute_ShouldBlockDismantleSample(actor);
}

void UQPBuildGunStateDismantle::SetLookedAt(AActor* actor, bool isLookedAt) const
{
	AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	TArray<AActor*> all = GetChildren(actor);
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
	if (!type && !mCurrentDismantleClassFilter)
	{
		return;
	}
	mCurrentDismantleClassFilter = type == mCurrentDismantleClassFilter ? nullptr : type;
	const AQPBuildable* const buildable = mCurrentDismantleClassFilter ? Cast<AQPBuildable>(actorToFilter) : nullptr;
	OnDismantleFilterChanged.Broadcast(
		mCurrentDismantleClassFilter, buildable ? buildable->GetBuiltWithDescriptor() : TSubclassOf<UQPItemDescriptor>());
}

// Gathering several.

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
	ClearStaleDismantleActors();
	AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	// A sweep that gathers passes over what is gathered, one that takes away over everything else.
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
	return mPendingDismantleActors.Num() + (includeAimedAtActor && mCurrentlySelectedActor);
}

bool UQPBuildGunStateDismantle::CanDismantle() const
{
	return HasAuthority() && !mPendingDismantleActors.IsEmpty() &&
		   !mPendingDismantleActors.ContainsByPredicate([](const TObjectPtr<AActor>& actor)
			   { return !IsDismantleable(actor) || !IQPDismantleInterface::Execute_CanDismantle(actor); });
}

void UQPBuildGunStateDismantle::GetDismantleDisqualifiers(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleResults) const
{
	TArray<AActor*> all(mPendingDismantleActors);
	all.AddUnique(mCurrentlySelectedActor);
	all.RemoveAll([](const AActor* actor) { return !IsDismantleable(actor); });
	AddChildren(all);
	for (AActor* const actor : all)
	{
		if (IQPDismantleInterface::Execute_SupportsDismantleDisqualifiers(actor))
		{
			IQPDismantleInterface::Execute_GetDismantleDisqualifiers(actor, out_dismantleResults, all);
		}
	}
}

// What it would give back: only the server knows what lies in things.

static bool IsLightweightTemporary(const AActor* actor)
{
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	return buildable && buildable->GetIsLightweightTemporary();
}

void UQPBuildGunStateDismantle::UpdatePeekDismantleRefunds()
{
	if (mIsClearingPendingActors)
	{
		return;
	}
	TArray<AActor*> all(mPendingDismantleActors);
	if (mCurrentlySelectedActor)
	{
		all.AddUnique(mCurrentlySelectedActor);
	}
	all.RemoveAll(IsLightweightTemporary);
	AddChildren(all);
	all.RemoveAll(IsLightweightTemporary);
	mIsServerAnswerDue = !all.IsEmpty();
	if (mIsServerAnswerDue)
	{
		const UQPInventoryComponent* const inventory = GetInventory();
		Server_PeekAtDismantleRefund(all, inventory && inventory->GetNoBuildCost());
	}
	CompileTotalRefunds();
}

bool UQPBuildGunStateDismantle::Server_PeekAtDismantleRefund_Validate(const TArray<AActor*>&, bool)
{
	return true;
}

/** Merges what they would give back. */
static void AddRefunds(const TArray<AActor*>& actors, bool noBuildCost, TArray<FInventoryStack>& out_refunds)
{
	for (const AActor* const actor : actors)
	{
		if (IsDismantleable(actor))
		{
			TArray<FInventoryStack> refund;
			IQPDismantleInterface::Execute_GetDismantleRefund(actor, refund, noBuildCost);
			for (const FInventoryStack& stack : refund)
			{
				UQPInventoryLibrary::MergeInventoryItem(out_refunds, stack);
			}
		}
	}
}

void UQPBuildGunStateDismantle::Server_PeekAtDismantleRefund_Implementation(
	const TArray<AActor*>& selectedActors, bool noBuildCostEnabled)
{
	mPeekDismantleRefund = FDismantleRefunds();
	mPeekDismantleRefund.NumPendingActors = selectedActors.Num();
	AddRefunds(selectedActors, noBuildCostEnabled, mPeekDismantleRefund.PeekDismantleRefund);
}

void UQPBuildGunStateDismantle::OnRep_PeekDismantleRefund()
{
	CompileTotalRefunds();
}

void UQPBuildGunStateDismantle::CompileTotalRefunds()
{
	TArray<AActor*> temporaries(mPendingDismantleActors);
	temporaries.AddUnique(mCurrentlySelectedActor);
	temporaries.RemoveAll([](const AActor* actor) { return !IsLightweightTemporary(actor); });
	mTotalDismantleRefund = mIsServerAnswerDue ? mPeekDismantleRefund.PeekDismantleRefund : TArray<FInventoryStack>();
	const UQPInventoryComponent* const inventory = GetInventory();
	AddRefunds(temporaries, inventory && inventory->GetNoBuildCost(), mTotalDismantleRefund);
	OnPeekRefundsChanged.Broadcast(this);
}

// Taking it down.

void UQPBuildGunStateDismantle::PrimaryFire_Implementation()
{
	Super::PrimaryFire_Implementation();
	// The server hears of the button, too. What is chosen it hears only from here.
	if (!IsLocal())
	{
		return;
	}
	ClearStaleDismantleActors();
	TArray<AActor*> chosen(mPendingDismantleActors);
	const bool isFull = mMaxNumPendingDismantleActors > 0 && HasReachedMaxNumPendingDismantleActors();
	if (IsValid(mCurrentlySelectedActor.Get()) && !isFull)
	{
		chosen.AddUnique(mCurrentlySelectedActor);
	}
	if (!chosen.IsEmpty())
	{
		const TArray<FDismantleLightweightBundle> bundles =
			HasAuthority() ? TArray<FDismantleLightweightBundle>() : BundleLightweights(chosen);
		Server_DismantleActors(chosen, bundles);
	}
	ClearPendingSelectedActors();
}

static void AddToBundle(
	TArray<FDismantleLightweightBundle>& bundles, TSubclassOf<AQPBuildable> type, TArrayView<const int32> indices)
{
	FDismantleLightweightBundle* bundle =
		bundles.FindByPredicate([type](const FDismantleLightweightBundle& other) { return other.BuildableClass == type; });
	if (!bundle)
	{
		bundle = &bundles.AddDefaulted_GetRef();
		bundle->BuildableClass = type;
	}
	bundle->RemovalIndices.Append(indices.GetData(), indices.Num());
}

TArray<FDismantleLightweightBundle> UQPBuildGunStateDismantle::BundleLightweights(TArray<AActor*>& actors) const
{
	TArray<FDismantleLightweightBundle> bundles;
	for (AActor* const actor : actors)
	{
		if (const AQPBlueprintProxy* const blueprint = Cast<AQPBlueprintProxy>(actor))
		{
			for (const FBuildableClassLightweightIndices& instances : blueprint->GetLightweightClassAndIndices())
			{
				AddToBundle(bundles, instances.BuildableClass, instances.Indices);
			}
		}
		else if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetIsPendingDismantleRemoval(true);
			if (buildable->GetIsLightweightTemporary())
			{
				AddToBundle(bundles, buildable->GetClass(), {buildable->GetRuntimeDataIndex()});
			}
		}
	}
	actors.RemoveAll(IsLightweightTemporary);
	return bundles;
}

void UQPBuildGunStateDismantle::SecondaryFire_Implementation()
{
	Super::SecondaryFire_Implementation();
	ClearPendingSelectedActors();
}

bool UQPBuildGunStateDismantle::Server_DismantleActors_Validate(
	const TArray<AActor*>&, const TArray<FDismantleLightweightBundle>&)
{
	return true;
}

void UQPBuildGunStateDismantle::Server_DismantleActors_Implementation(
	const TArray<AActor*>& selectedActors, const TArray<FDismantleLightweightBundle>& lightweightBundles)
{
	if (!IsActive())
	{
		Client_NotifyActorsFailedDismantle(selectedActors);
		return;
	}
	TArray<AActor*> actors(selectedActors);
	actors.Remove(nullptr);
	AddChildren(actors);
	FDismantleHelpers::SortByDependencies(actors);
	for (AActor* const actor : actors)
	{
		if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetMarkedForDismantle();
		}
	}
	const UQPInventoryComponent* const inventory = GetInventory();
	const bool noBuildCost = inventory && inventory->GetNoBuildCost();
	TArray<FInventoryStack> refunds;
	const FVector lastLocation = DismantleLightweights(lightweightBundles, refunds);
	TArray<AActor*> failed;
	AActor* last = nullptr;
	for (AActor* const actor : actors)
	{
		if (DismantleActor(actor, noBuildCost, refunds))
		{
			last = actor;
		}
		else
		{
			failed.Add(actor);
		}
	}
	GiveRefunds(refunds, last, lastLocation);
	if (!failed.IsEmpty())
	{
		Client_NotifyActorsFailedDismantle(failed);
	}
}

bool UQPBuildGunStateDismantle::DismantleActor(AActor* actor, bool noBuildCost, TArray<FInventoryStack>& out_refunds) const
{
	if (!IsDismantleable(actor) || !IQPDismantleInterface::Execute_CanDismantle(actor))
	{
		return false;
	}
	const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (character && statistics)
	{
		statistics->Stat_ActorDismantled(actor->GetClass(), character->GetControllingPlayerState(), 1);
	}
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(actor, refund, noBuildCost);
	out_refunds.Append(refund);
	IQPDismantleInterface::Execute_Dismantle(actor);
	return true;
}

FVector UQPBuildGunStateDismantle::DismantleLightweights(
	const TArray<FDismantleLightweightBundle>& bundles, TArray<FInventoryStack>& out_refunds) const
{
	FVector last = FVector::ZeroVector;
	AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld());
	for (const FDismantleLightweightBundle& bundle : instances ? bundles : TArray<FDismantleLightweightBundle>())
	{
		for (const int32 index : bundle.RemovalIndices)
		{
			const FRuntimeBuildableInstanceData* const record =
				instances->GetRuntimeDataForBuildableClassAndIndex(bundle.BuildableClass, index);
			// Somebody else may have been faster, and a client may name the same one twice.
			if (!record || !record->IsValid())
			{
				continue;
			}
			last = record->Transform.GetLocation();
			for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(record->BuiltWithRecipe))
			{
				if (ingredient.ItemClass && ingredient.Amount > 0)
				{
					UQPInventoryLibrary::MergeInventoryItem(
						out_refunds, FInventoryStack(ingredient.Amount, ingredient.ItemClass));
				}
			}
			instances->RemoveByInstanceIndex(bundle.BuildableClass, index);
		}
	}
	return last;
}

void UQPBuildGunStateDismantle::GiveRefunds(
	const TArray<FInventoryStack>& refunds, AActor* lastDismantled, const FVector& lastLocation) const
{
	UQPInventoryComponent* const inventory = GetInventory();
	TArray<FInventoryStack> rest;
	for (const FInventoryStack& refund : refunds)
	{
		const int32 left = refund.NumItems - (inventory ? inventory->AddStack(refund, true) : 0);
		if (left > 0)
		{
			FInventoryStack& stack = rest.Add_GetRef(refund);
			stack.NumItems = left;
		}
	}
	if (!rest.IsEmpty() && lastDismantled)
	{
		FDismantleHelpers::DropRefundOnGround(lastDismantled, GetBuildGun()->GetHitResult().Location, rest);
	}
	else if (!rest.IsEmpty())
	{
		FDismantleHelpers::DropRefundOnGroundNoActor(GetWorld(), lastLocation, nullptr, rest);
	}
}

void UQPBuildGunStateDismantle::Client_NotifyActorsFailedDismantle_Implementation(const TArray<AActor*>& failedToDismantle)
{
	for (AActor* const actor : failedToDismantle)
	{
		if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetIsPendingDismantleRemoval(false);
		}
	}
}

void UQPBuildGunStateDismantle::OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	GetBuildGun()->GotoBuildState(recipe);
}

// Holding the button.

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

// Keys.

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
		SetDismantleClassFilter(IsDismantleable(mCurrentlyAimedAtActor) ? mCurrentlyAimedAtActor.Get() : nullptr);
	}
}
