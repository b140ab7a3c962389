#include "BuildGun/QPBuildGunStatePaint.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/MeshComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayTags.h"
#include "Framework/QPGameState.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "InputActionValue.h"
#include "Interface/QPOutlineColor.h"
#include "PaintPreview.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

#include <algorithm>
#include <iterator>

constexpr uint8 PatternRotationCount = 4;

void UQPBuildGunStatePaint::BeginState_Implementation()
{
	constexpr float converterRadius = 800;

	Super::BeginState_Implementation();
	// Spawns temporary actors for nearby lightweight buildings, because only actors can be painted.
	BeginConvertingInstances(converterRadius);
	ClearHits();
	mHasCustomizationChanged = false;
	mCurrentCustomizationTarget = nullptr;
	mCurrentlyAimedAtActor = nullptr;
	mLastAppliedActor = nullptr;
}

void UQPBuildGunStatePaint::EndState_Implementation()
{
	mCurrentCustomizeClassFilter = nullptr;
	ForgetTarget();
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	if (buildables && GetBuildGun()->IsLocalInstigator())
	{
		buildables->ClearAllCustomizationPreviews();
	}
	PrimaryFireRelease();
	Super::EndState_Implementation();
}

void UQPBuildGunStatePaint::ClearHits()
{
	mIsSwatchHitValid = mIsPatternHitValid = mIsMaterialHitValid = mIsSkinHitValid = false;
}

void UQPBuildGunStatePaint::ForgetTarget()
{
	RemovePreviewActor();
	AActor* const target = Exchange(mCurrentCustomizationTarget, nullptr);
	if (!IsValid(target) || !GetBuildGun()->IsLocalInstigator())
	{
		return;
	}
	IQPColorInterface::Execute_StopIsAimedAtForColor(target, GetBuildGun()->GetInstigatorCharacter());
	if (AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildables->ClearCustomizationPreview(Cast<IQPColorInterface>(target));
	}
}

// Checks whether the player's target can be painted

void UQPBuildGunStatePaint::TickState_Implementation(float deltaTime)
{
	const AQPBuildGun* const gun = GetBuildGun();
	ConvertInstancesAtAim();
	AActor* const hit = gun->GetHitResult().GetActor();
	mCurrentlyAimedAtActor = hit;
	const bool isPossible = IsValid(hit) && hit->Implements<UQPColorInterface>() &&
							(!mCurrentCustomizeClassFilter || hit->GetClass() == mCurrentCustomizeClassFilter);
	AActor* const target = isPossible ? hit : nullptr;
	const bool isOtherTarget = target != mCurrentCustomizationTarget;
	if (isOtherTarget)
	{
		ForgetTarget();
		mCurrentCustomizationTarget = target;
	}
	if (mHasCustomizationChanged)
	{
		mLastAppliedActor = nullptr;
	}

	const bool before[] = {mIsSwatchHitValid, mIsPatternHitValid, mIsMaterialHitValid, mIsSkinHitValid};
	const bool wasAlreadyApplied = mIsAlreadyApplied;
	ClearHits();
	mIsAlreadyApplied = false;
	mHasDeferredColorTarget = false;
	if (IQPColorInterface* const colorable = Cast<IQPColorInterface>(target))
	{
		mIsSwatchHitValid = mActiveColorSwatch && CanTakeSwatch(*colorable);
		mIsPatternHitValid = mActivePatternDesc && CanTakePattern(*colorable);
		mIsMaterialHitValid = mActiveMaterialDesc && CanTakeMaterial();
		mIsSkinHitValid = mActiveSkinDesc && CanTakeSkin(*colorable);
	}
	const bool now[] = {mIsSwatchHitValid, mIsPatternHitValid, mIsMaterialHitValid, mIsSkinHitValid};
	if (Exchange(mHasCustomizationChanged, false) || isOtherTarget || wasAlreadyApplied != mIsAlreadyApplied ||
		!std::equal(std::begin(before), std::end(before), now))
	{
		JudgeTarget();
	}

	if (mIsRepeatingPrimaryFire && gun->IsLocalInstigator())
	{
		mPrimaryFireRepeatTimer -= deltaTime;
		if (mPrimaryFireRepeatTimer <= 0)
		{
			PrimaryFire();
			if (!HasAuthority())
			{
				Server_ExecutePrimaryFire();
			}
		}
	}
}

bool UQPBuildGunStatePaint::CanTakeSwatch(IQPColorInterface& target)
{
	if (!IQPColorInterface::Execute_GetCanBeColored(mCurrentCustomizationTarget))
	{
		return false;
	}
	if (target.IsColorApplicationDeferred())
	{
		const FHitResult& hit = GetBuildGun()->GetHitResult();
		const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
		AQPPlayerController* const player = character ? character->GetController<AQPPlayerController>() : nullptr;
		mHasDeferredColorTarget = true;
		mDeferredColorLocation = hit.Location;
		const bool canChange =
			player && target.CanApplyDeferredColorToBuildable(hit.Location, hit.Normal, mActiveColorSwatch, player);
		mIsAlreadyApplied |= player && !canChange;
		return canChange;
	}
	const FFactoryCustomizationData& present = target.GetCustomizationData_Native();
	if (present.SwatchDesc != mActiveColorSwatch)
	{
		return true;
	}
	// The custom swatch can be applied again, also to the last building if the player has mixed another color since.
	const bool isOther = mCurrentCustomizationTarget != mLastAppliedActor &&
						 present.OverrideColorData.PaintFinish.Get() != mActiveColorSwatch.Get();
	const bool canChange = IsOwnColorActive() && (isOther || !(present.OverrideColorData == MakeOverrideColorData()));
	mIsAlreadyApplied |= !canChange;
	return canChange;
}

static bool IsValidFor(TSubclassOf<UQPFactoryCustomizationDescriptor> customization, const AActor* actor)
{
	return customization.GetDefaultObject()->mValidBuildables.ContainsByPredicate(
		[actor](TSubclassOf<AQPBuildable> type) { return type && actor->IsA(type.Get()); });
}

bool UQPBuildGunStatePaint::CanTakePattern(IQPColorInterface& target)
{
	if (!IsValidFor(mActivePatternDesc.Get(), mCurrentCustomizationTarget) ||
		!IQPColorInterface::Execute_GetCanBeColored(mCurrentCustomizationTarget) ||
		!IQPColorInterface::Execute_GetCanBePatterned(mCurrentCustomizationTarget))
	{
		return false;
	}
	constexpr int32 removesPattern = 0;
	const FFactoryCustomizationData& present = target.GetCustomizationData_Native();
	if (UQPFactoryCustomizationDescriptor::GetID(mActivePatternDesc) == removesPattern)
	{
		mIsAlreadyApplied |= !present.PatternDesc;
		return present.PatternDesc != nullptr;
	}
	if (present.PatternDesc != mActivePatternDesc ||
		present.PatternRotation != AlignPatternRotationWithActor(mCurrentCustomizationTarget))
	{
		return true;
	}
	mIsAlreadyApplied = true;
	return false;
}

bool UQPBuildGunStatePaint::CanTakeMaterial()
{
	const AQPBuildable* const buildable = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get());
	if (!buildable || !IsValidFor(mActiveMaterialDesc.Get(), buildable))
	{
		return false;
	}
	const TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& variants =
		mActiveMaterialDesc.GetDefaultObject()->GetBuildableMap();
	for (const auto& [type, recipe] : variants)
	{
		mIsAlreadyApplied |= recipe && AQPBuildable::GetBuildableClassFromRecipe(recipe) == buildable->GetClass();
	}
	return variants.Contains(buildable->GetClass());
}

bool UQPBuildGunStatePaint::CanTakeSkin(IQPColorInterface& target)
{
	constexpr int32 defaultSkin = -1;
	const TSubclassOf<UQPFactorySkinActorData> skins = target.GetFactorySkinClass_Native();
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> present = target.GetCustomizationData_Native().SkinDesc;
	const AQPBuildable* const building = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get());
	// Skins need components, which lightweight buildings do not have. The player would pay for an invisible change.
	if (!skins || (building && building->GetIsLightweightTemporary()))
	{
		return false;
	}
	if (UQPFactoryCustomizationDescriptor::GetID(mActiveSkinDesc) == defaultSkin)
	{
		mIsAlreadyApplied |= !present;
		return present && mCurrentCustomizationTarget != mLastAppliedActor;
	}
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> components;
	UQPFactorySkinActorData::GetSkinComponentDataForSkinActorData(skins, components);
	mIsAlreadyApplied |= present == mActiveSkinDesc;
	return components.Contains(mActiveSkinDesc) && present != mActiveSkinDesc;
}

void UQPBuildGunStatePaint::JudgeTarget()
{
	AQPBuildGun* const gun = GetBuildGun();
	mConstructDisqualifiers.Reset();
	if (!gun->CanAfford(GetCustomizationCost()))
	{
		mConstructDisqualifiers.Add(UQPCDUnaffordable::StaticClass());
	}
	const AQPBuildable* const buildable = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get());
	OnHitStatusChanged(buildable ? buildable->GetBuiltWithDescriptor() : TSubclassOf<UQPItemDescriptor>(), mIsSwatchHitValid,
		mIsPatternHitValid, mIsMaterialHitValid);
	IQPColorInterface* const target = Cast<IQPColorInterface>(mCurrentCustomizationTarget.Get());
	if (!target)
	{
		return;
	}
	if (!IsAnyHitValid() && (mActiveColorSwatch || mActivePatternDesc || mActiveMaterialDesc || mActiveSkinDesc))
	{
		mConstructDisqualifiers.Add(
			mIsAlreadyApplied ? UQPCDCustomizationAlreadyApplied::StaticClass() : UQPCDInvalidCustomizationTarget::StaticClass());
	}
	if (gun->IsLocalInstigator())
	{
		ShowPreview(*target);
	}
}

/** Returns true if the building itself shows the preview of a skin. Otherwise, a copy shows it. */
static bool ShowsSkinsItself(const AQPBuildable& buildable)
{
	const AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(buildable.GetWorld());
	return buildables && buildables->GetPreviewSkinsOnBuildableList().ContainsByPredicate(
							 [&buildable](const TSubclassOf<AQPBuildable>& type) { return type && buildable.IsA(type); });
}

void UQPBuildGunStatePaint::ShowPreviewActor(AQPBuildable& target, TSubclassOf<UQPRecipe> recipe)
{
	const bool isPossible = mConstructDisqualifiers.IsEmpty();
	mPreviewActor = recipe ? SpawnPaintPreview(*GetBuildGun(), target, recipe,
								 isPossible ? EOutlineColor::OC_HOLOGRAMLINE : EOutlineColor::OC_RED, mHoverProxyMaterial)
						   : nullptr;
}

void UQPBuildGunStatePaint::RemovePreviewActor()
{
	if (AActor* const preview = Exchange(mPreviewActor, nullptr); IsValid(preview))
	{
		preview->Destroy();
	}
}

void UQPBuildGunStatePaint::ShowPreview(IQPColorInterface& target)
{
	RemovePreviewActor();
	AQPBuildable* const buildable = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get());
	FFactoryCustomizationData preview = target.GetCustomizationData_Native();
	preview.InlineCombine(MakeCustomizationData());
	if (mIsMaterialHitValid)
	{
		ShowPreviewActor(*buildable, mActiveMaterialDesc.GetDefaultObject()->GetBuildableMap().FindRef(buildable->GetClass()));
		preview.MaterialDesc = mInvisibleMaterialDescriptor;
	}
	const bool isSkinOfActor = mIsSkinHitValid && buildable && !ShowsSkinsItself(*buildable);
	if (isSkinOfActor)
	{
		ShowPreviewActor(*buildable, buildable->GetBuiltWithRecipe());
		TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> skins;
		UQPFactorySkinActorData::GetSkinComponentDataForSkinActorData(target.GetFactorySkinClass_Native(), skins);
		if (const FFactorySkinComponentGroup* const skin = mPreviewActor ? skins.Find(mActiveSkinDesc) : nullptr)
		{
			TArray<UMeshComponent*> meshes;
			mPreviewActor->GetComponents(meshes);
			UQPBlueprintFunctionLibrary::ApplySkinDataToMeshArray(meshes, *skin);
		}
	}
	else if (mIsSkinHitValid)
	{
		UE_LOG(LogGame, Log, TEXT("HitCanApplySkin && shouldPreviewSkinOnBuildable"));
	}
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	if (buildables && IsAnyHitValid() && !isSkinOfActor)
	{
		preview.NeedsSkinUpdate = mIsSkinHitValid;
		preview.Initialize(AQPGameState::Find(GetWorld()));
		buildables->ApplyCustomizationPreview(&target, preview);
	}
	else if (buildables && mCurrentCustomizationTarget != mLastAppliedActor)
	{
		// Removes the preview, unless the building was just painted and the server's result is pending.
		buildables->ClearCustomizationPreview(&target);
	}
	AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	IQPColorInterface::Execute_StopIsAimedAtForColor(mCurrentCustomizationTarget, character);
	if (!mIsMaterialHitValid && !mHasDeferredColorTarget)
	{
		IQPColorInterface::Execute_StartIsAimedAtForColor(
			mCurrentCustomizationTarget, character, IsAnyHitValid() && mConstructDisqualifiers.IsEmpty());
	}
}

uint8 UQPBuildGunStatePaint::AlignPatternRotationWithActor(const AActor* actor) const
{
	const double turns = FRotator::ClampAxis(actor->GetActorRotation().Yaw) / 360;
	const double steps = turns * PatternRotationCount - mPatternRotation + PatternRotationCount;
	return uint8(FMath::RoundToInt(steps) % PatternRotationCount);
}

bool UQPBuildGunStatePaint::IsOwnColorActive() const
{
	return UQPFactoryCustomizationDescriptor::GetID(mActiveColorSwatch) == FFactoryCustomizationColorSlot::CustomID;
}

FFactoryCustomizationColorSlot UQPBuildGunStatePaint::MakeOverrideColorData() const
{
	const AQPPlayerState* const playerState = GetPlayerState();
	FFactoryCustomizationColorSlot data =
		playerState && IsOwnColorActive() ? playerState->GetCustomColorData() : FFactoryCustomizationColorSlot();
	if (mActiveColorSwatch->IsChildOf<UQPFactoryCustomizationDescriptor_PaintFinish>())
	{
		data.PaintFinish = mActiveColorSwatch.Get();
	}
	return data;
}

FFactoryCustomizationData UQPBuildGunStatePaint::MakeCustomizationData() const
{
	FFactoryCustomizationData data;
	if (mIsSwatchHitValid)
	{
		data.SwatchDesc = mActiveColorSwatch;
		data.OverrideColorData = MakeOverrideColorData();
	}
	if (mIsPatternHitValid)
	{
		data.PatternDesc = mActivePatternDesc;
		data.PatternRotation = AlignPatternRotationWithActor(mCurrentCustomizationTarget);
	}
	if (mIsMaterialHitValid)
	{
		data.MaterialDesc = mActiveMaterialDesc;
	}
	if (mIsSkinHitValid)
	{
		data.SkinDesc = mActiveSkinDesc;
	}
	return data;
}

// Painting

void UQPBuildGunStatePaint::PrimaryFire_Implementation()
{
	constexpr float firstRepeat = 0.1f;

	Super::PrimaryFire_Implementation();
	const AQPBuildGun* const gun = GetBuildGun();
	IQPColorInterface* const target = Cast<IQPColorInterface>(mCurrentCustomizationTarget.Get());
	if (IsValid(mCurrentCustomizationTarget.Get()) && target && mConstructDisqualifiers.IsEmpty() && IsAnyHitValid())
	{
		const FFactoryCustomizationData data = MakeCustomizationData();
		if (mHasDeferredColorTarget && mIsSwatchHitValid)
		{
			const AQPCharacterPlayer* const character = gun->GetInstigatorCharacter();
			target->ApplyDeferredColorToBuildable(
				mDeferredColorLocation, mActiveColorSwatch, character->GetController<AQPPlayerController>());
		}
		else if (HasAuthority())
		{
			ApplyToTarget(data);
		}
		if (gun->IsLocalInstigator())
		{
			mLastAppliedActor = mCurrentCustomizationTarget;
			OnApplyCustomization(GetActiveCustomization());
		}
	}
	else if (!mIsRepeatingPrimaryFire && gun->IsLocalInstigator())
	{
		OnApplyCustomizationFailed();
	}
	if (!Exchange(mIsRepeatingPrimaryFire, true))
	{
		mPrimaryFireRepeatTimer = firstRepeat;
	}
}

void UQPBuildGunStatePaint::PrimaryFireRelease_Implementation()
{
	mIsRepeatingPrimaryFire = false;
	mPrimaryFireRepeatTimer = 0;
}

// The client calls this function in each frame while the player holds the button.
QP_SERVER_CALL(UQPBuildGunStatePaint, Server_ExecutePrimaryFire).PerSecond(1000);
void UQPBuildGunStatePaint::Server_ExecutePrimaryFire_Implementation()
{
	if (IsActive())
	{
		PrimaryFire();
	}
}

QP_SERVER_CALL(UQPBuildGunStatePaint, Server_ExecutePaint).WithBuildGun();
void UQPBuildGunStatePaint::Server_ExecutePaint_Implementation(
	uint8 mode, const FFactoryCustomizationData& customizationData, AActor* hitActor)
{
	if (IsActive() && mode == uint8(EPaintMode::EPM_Single) && hitActor && hitActor == mCurrentCustomizationTarget &&
		IsAnyHitValid() && mConstructDisqualifiers.IsEmpty())
	{
		ApplyToTarget(MakeCustomizationData());
	}
}

void UQPBuildGunStatePaint::ApplyToTarget(const FFactoryCustomizationData& customizationData)
{
	constexpr int32 removesPattern = 0;

	IQPColorInterface& target = *Cast<IQPColorInterface>(mCurrentCustomizationTarget.Get());
	AQPBuildGun* const gun = GetBuildGun();
	// The player may have spent the items since the target was checked.
	if (!gun->CanAfford(GetCustomizationCost()))
	{
		return;
	}
	bool isApplied = false;
	if (customizationData.MaterialDesc)
	{
		isApplied = mIsMaterialHitValid && ReplaceMaterial(customizationData);
	}
	else
	{
		const FFactoryCustomizationData& present = target.GetCustomizationData_Native();
		if (mIsPatternHitValid && present.PatternDesc && !gun->IsBuildingFree() &&
			UQPFactoryCustomizationDescriptor::GetID(customizationData.PatternDesc) == removesPattern)
		{
			const FItemAmount& refund = customizationData.PatternDesc.GetDefaultObject()->GetRefundCostOnApplication();
			gun->GiveBack(TArray<FItemAmount>({refund}));
		}
		FFactoryCustomizationData combined = present;
		combined.InlineCombine(customizationData);
		if (!(combined == present))
		{
			if (AQPBuildable* const buildable = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get()))
			{
				buildable->SetTemporaryHasModifiedCustomizationData();
			}
			target.SetCustomizationData_Native(customizationData, false);
			isApplied = true;
		}
	}
	if (isApplied)
	{
		gun->Charge(GetCustomizationCost());
	}
}

bool UQPBuildGunStatePaint::ReplaceMaterial(const FFactoryCustomizationData& customizationData)
{
	AQPBuildable* const old = Cast<AQPBuildable>(mCurrentCustomizationTarget.Get());
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	if (!IQPDismantleInterface::IsStillThere(old) || !buildables)
	{
		return false;
	}
	const TSubclassOf<UQPRecipe>* const recipe =
		customizationData.MaterialDesc.GetDefaultObject()->GetBuildableMap().Find(old->GetClass());
	const TSubclassOf<AQPBuildable> type = recipe && *recipe ? AQPBuildable::GetBuildableClassFromRecipe(*recipe) : nullptr;
	if (!type || type == old->GetClass())
	{
		return false;
	}
	AQPBuildable* const replacement = buildables->BeginSpawnBuildable(type, old->GetActorTransform());
	replacement->TakePlaceOf(*old, *recipe);
	// The replacement keeps the pattern of the old building, but gets the default color of its own class.
	FFactoryCustomizationData data = old->GetCustomizationData_Native();
	data.SwatchDesc = replacement->GetDefaultSwatchCustomizationOverride(replacement);
	replacement->SetCustomizationData_Native(data, false);
	replacement->FinishSpawning(FTransform::Identity, true);

	AQPBuildGun* const gun = GetBuildGun();
	const TSubclassOf<UQPCustomizationRecipe> oldMaterial =
		old->GetBuiltWithRecipe() ? UQPRecipe::GetMaterialCustomizationRecipe(old->GetBuiltWithRecipe()) : nullptr;
	if (oldMaterial && !gun->IsBuildingFree())
	{
		gun->GiveBack(UQPRecipe::GetIngredients(oldMaterial.Get()));
	}
	CountBuilt({replacement});
	CountDismantled(old->GetClass());
	IQPDismantleInterface::Execute_Dismantle(old);
	return true;
}

// Input

void UQPBuildGunStatePaint::Scroll_Implementation(int32 delta)
{
	Super::Scroll_Implementation(delta);
	const int32 rotation = mPatternRotation + delta;
	mPatternRotation = rotation >= PatternRotationCount ? 0 : rotation < 0 ? PatternRotationCount - 1 : uint8(rotation);
	mHasCustomizationChanged = true;
	OnPatternRotationChanged(mPatternRotation);
}

void UQPBuildGunStatePaint::SecondaryFire_Implementation()
{
	if (GetBuildGun()->IsLocalInstigator() && UQPBlueprintFunctionLibrary::IsUsingController(this))
	{
		GetBuildGun()->GotoMenuState();
	}
}

void UQPBuildGunStatePaint::BindInputActions(UQPEnhancedInputComponent* inputComponent)
{
	Super::BindInputActions(inputComponent);
	inputComponent->BindActionByTag(FQPGameplayTags::Input.Equipment_BuildGun_PaintState_SetCustomizeFilter,
		ETriggerEvent::Triggered, this, &UQPBuildGunStatePaint::Input_SelectBuildingForCustomizeFilter);
}

void UQPBuildGunStatePaint::Input_SelectBuildingForCustomizeFilter(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		SetCustomizeClassFilter(mCurrentlyAimedAtActor);
	}
}
