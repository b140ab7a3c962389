#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPColoredInstanceManager.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/QPBuildableLightSource.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPVehicleSubsystem.h"

/** Number of slots in the palettes of old saves */
static constexpr int32 NumOldSlots = 18;
static constexpr int32 NumRecoloredPerFrame = 150;

void AQPBuildableSubsystem::SetupOldPalette()
{
	constexpr FColor palette[][2] = {
		{FColor(255, 112, 39), FColor(29, 34, 67)},
		{FColor(38, 100, 167), FColor(86, 64, 31)},
		{FColor(204, 52, 19), FColor(78, 80, 97)},
		{FColor(32, 33, 47), FColor(61, 92, 75)},
		{FColor(190, 195, 206), FColor(29, 34, 67)},
		{FColor(127, 186, 73), FColor(29, 34, 67)},
		{FColor(255, 89, 202), FColor(29, 34, 67)},
		{FColor(115, 223, 215), FColor(29, 34, 67)},
		{FColor(125, 84, 26), FColor(83, 88, 88)},
	};
	for (int32 slot = 0; slot < NumOldSlots; ++slot)
	{
		const bool isUsed = slot < int32(UE_ARRAY_COUNT(palette));
		mColorSlotsPrimary[slot] = isUsed ? palette[slot][0] : FColor(0, 0, 0, 0);
		mColorSlotsSecondary[slot] = isUsed ? palette[slot][1] : FColor(0, 0, 0, 0);
	}
}

const FFactoryCustomizationColorSlot& AQPBuildableSubsystem::GetColorSlot_Data(uint8 index) const
{
	static const FFactoryCustomizationColorSlot black;
	if (mColorSlots_Data.IsEmpty())
	{
		return black;
	}
	return mColorSlots_Data[mColorSlots_Data.IsValidIndex(index) ? index : 0];
}

void AQPBuildableSubsystem::SetColorSlot_Data(uint8 index, const FFactoryCustomizationColorSlot& color)
{
	if (!mColorSlots_Data.IsValidIndex(index))
	{
		UE_LOG(LogGame, Warning, TEXT("Failed To Set primary Slot! Invalid index: [%i]"), index);
		return;
	}
	mColorSlots_Data[index] = color;
	mColorSlotsChanged = true;
	if (AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		lightweight->SetColorSlotDataDirty();
	}
	mOnColorIndexChanged.Broadcast(index);
}

void AQPBuildableSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (GBuildableTickDisabled || !mFactoryOptimizationEnabled)
	{
		return;
	}
	if (Exchange(mColorSlotsChanged, false))
	{
		StartRecolorPass();
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	for (int32 count = 0; count < NumRecoloredPerFrame && !mActorsToRecolor.IsEmpty(); ++count)
	{
		AActor* const actor = mActorsToRecolor.Pop().Get();
		IQPColorInterface* const colorable = Cast<IQPColorInterface>(actor);
		if (colorable && IQPColorInterface::Execute_GetCanBeColored(actor))
		{
			colorable->GetCustomizationData_Native().Initialize(gameState);
			colorable->ApplyCustomizationData_Native(colorable->GetCustomizationData_Native());
		}
	}
}

void AQPBuildableSubsystem::StartRecolorPass()
{
	mActorsToRecolor.Reset(mBuildables.Num());
	for (AQPBuildable* const buildable : mBuildables)
	{
		mActorsToRecolor.Add(buildable);
	}
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	for (AQPVehicle* const vehicle : vehicles ? vehicles->GetVehicles() : TArray<TObjectPtr<AQPVehicle>>())
	{
		mActorsToRecolor.Add(vehicle);
	}
	for (const auto& [name, managers] : mColoredInstances)
	{
		for (const auto& [mesh, manager] : managers)
		{
			manager->UpdateMaterialColors();
		}
	}
}

FLinearColor AQPBuildableSubsystem::GetBuildableLightColorSlot(int32 index) const
{
	return mBuildableLightColorSlots.IsValidIndex(index) ? mBuildableLightColorSlots[index] : FLinearColor::Black;
}

void AQPBuildableSubsystem::BuildableLightColorSlotsUpdated(const TArray<FLinearColor>& colors)
{
	mBuildableLightColorSlots = colors;
	for (AQPBuildableLightSource* const light : mLightSources)
	{
		light->OnLightColorSlotsUpdated(mBuildableLightColorSlots);
	}
	mOnBuildableLightColorSlotsUpdated.Broadcast();
}

TSubclassOf<UQPFactoryCustomizationCollection> AQPBuildableSubsystem::GetCollectionForCustomizationClass(
	TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass) const
{
	for (const TSubclassOf<UQPFactoryCustomizationCollection>& collection : mCustomizationCollectionClasses)
	{
		const UClass* const collected = collection ? collection.GetDefaultObject()->GetCustomizationClass().Get() : nullptr;
		if (customizationClass && collected && collected->IsChildOf(customizationClass))
		{
			return collection;
		}
	}
	return nullptr;
}

void AQPBuildableSubsystem::ApplyCustomizationPreview(
	IQPColorInterface* colorable, const FFactoryCustomizationData& customizationData)
{
	if (AActor* const actor = colorable ? Cast<AActor>(colorable->_getUObject()) : nullptr)
	{
		mPreviewingCustomizationsList.AddUnique(actor);
		colorable->ApplyCustomizationData_Native(customizationData);
	}
}

void AQPBuildableSubsystem::ClearCustomizationPreview(IQPColorInterface* colorable)
{
	AActor* const actor = colorable ? Cast<AActor>(colorable->_getUObject()) : nullptr;
	if (actor && mPreviewingCustomizationsList.Remove(actor) > 0)
	{
		colorable->GetCustomizationData_Native().NeedsSkinUpdate = true;
		colorable->ApplyCustomizationData_Native(colorable->GetCustomizationData_Native());
	}
}

void AQPBuildableSubsystem::ClearAllCustomizationPreviews()
{
	const TArray<TWeakObjectPtr<AActor>> previewing = mPreviewingCustomizationsList;
	for (const TWeakObjectPtr<AActor>& actor : previewing)
	{
		ClearCustomizationPreview(Cast<IQPColorInterface>(actor.Get()));
	}
	mPreviewingCustomizationsList.Empty();
}

// Palettes of older saves

void AQPBuildableSubsystem::PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	const TSubclassOf<UQPFactoryCustomizationCollection> swatches =
		GetCollectionForCustomizationClass(UQPFactoryCustomizationDescriptor_Swatch::StaticClass());
	for (const TSubclassOf<UQPFactoryCustomizationDescriptor>& swatch :
		swatches ? swatches.GetDefaultObject()->GetCustomizations() : TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>())
	{
		const int32 id = UQPFactoryCustomizationDescriptor::GetID(swatch);
		if (!mSlotToSwatchDescMigrationMap.Contains(id))
		{
			mSlotToSwatchDescMigrationMap.Add(id, swatch.Get());
		}
	}
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> AQPBuildableSubsystem::GetMigrationSwatchForSlot(int32 slot) const
{
	return slot >= 0 && slot < NumOldSlots ? mSlotToSwatchDescMigrationMap.FindRef(slot) : nullptr;
}

void AQPBuildableSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	if (!HasAuthority())
	{
		return;
	}
	MigrateColorSlots(saveVersion);
	const TArray<FFactoryCustomizationColorSlot>& defaults =
		GetClass()->GetDefaultObject<AQPBuildableSubsystem>()->mColorSlots_Data;
	constexpr int32 firstRevisedSlot = 19;
	for (int32 index = firstRevisedSlot; saveVersion < 44 && index < FMath::Min(defaults.Num(), mColorSlots_Data.Num()); ++index)
	{
		mColorSlots_Data[index] = defaults[index];
	}
	for (int32 index = mColorSlots_Data.Num(); index < defaults.Num(); ++index)
	{
		mColorSlots_Data.Add(defaults[index]);
	}
	if (gameState)
	{
		gameState->SetupColorSlots_Data(mColorSlots_Data);
	}
}

void AQPBuildableSubsystem::MigrateColorSlots(int32 saveVersion)
{
	if (saveVersion < 23)
	{
		UE_LOG(LogSave, Log, TEXT("---- Migrating old FColors to new FLinearColor array ----"));
		mColorSlotsPrimary_Linear.SetNum(NumOldSlots);
		mColorSlotsSecondary_Linear.SetNum(NumOldSlots);
		for (int32 index = 0; index < NumOldSlots; ++index)
		{
			mColorSlotsPrimary_Linear[index] = mColorSlotsPrimary[index].ReinterpretAsLinear();
			mColorSlotsSecondary_Linear[index] = mColorSlotsSecondary[index].ReinterpretAsLinear();
		}
	}
	if (saveVersion < 26)
	{
		UE_LOG(LogSave, Log, TEXT("---- Migrating ColorSlots to new CustomData structure array ----"));
		mColorSlots_Data.SetNum(FMath::Max(mColorSlots_Data.Num(), NumOldSlots));
		const int32 count = FMath::Min3(NumOldSlots, mColorSlotsPrimary_Linear.Num(), mColorSlotsSecondary_Linear.Num());
		for (int32 index = 0; index < count; ++index)
		{
			mColorSlots_Data[index].PrimaryColor = mColorSlotsPrimary_Linear[index];
			mColorSlots_Data[index].SecondaryColor = mColorSlotsSecondary_Linear[index];
		}
	}
}
