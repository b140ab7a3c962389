#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/MeshComponent.h"
#include "Framework/QPGameState.h"
#include "Net/Core/PushModel/PushModel.h"
#include "ProxmeshManager.h"
#include "VarnholtLog.h"

void AQPBuildable::EnsureSwatch()
{
	if (!mCustomizationData.SwatchDesc)
	{
		mCustomizationData.SwatchDesc = GetDefaultSwatchCustomizationOverride();
	}
	mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> AQPBuildable::GetDefaultSwatchCustomizationOverride() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> ofGroup =
		mSwatchGroup && gameState ? gameState->GetCurrentSwatchForSwatchGroup(mSwatchGroup) : nullptr;
	if (ofGroup || mDefaultSwatchCustomizationOverride)
	{
		return ofGroup ? ofGroup : mDefaultSwatchCustomizationOverride;
	}
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	const TSubclassOf<UQPFactoryCustomizationCollection> swatches =
		subsystem ? subsystem->GetCollectionForCustomizationClass(UQPFactoryCustomizationDescriptor_Swatch::StaticClass())
				  : nullptr;
	return swatches ? swatches.GetDefaultObject()->GetDefaultCustomization().Get() : nullptr;
}

void AQPBuildable::SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData)
{
	SetCustomizationData_Native(customizationData, false);
}

void AQPBuildable::ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData)
{
	ApplyCustomizationData_Native(customizationData);
}

void AQPBuildable::SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride)
{
	if (fullOverride)
	{
		mCustomizationData = customizationData;
	}
	else
	{
		mCustomizationData.InlineCombine(customizationData);
	}
	mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));

	const int32 swatch = UQPFactoryCustomizationDescriptor::GetID(customizationData.SwatchDesc);
	if (swatch != mColorSlot)
	{
		mColorSlot = swatch >= 1 && swatch <= 255 ? uint8(swatch) : 0;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPBuildable, mColorSlot, this);
	}
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPBuildable, mCustomizationData, this);
	ApplyCustomizationData_Native(mCustomizationData);
	ForceNetUpdate();
}

void AQPBuildable::ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData)
{
	if (!customizationData.IsInitialized())
	{
		UE_LOG(LogGame, Warning,
			TEXT("IQPColorInterface::ApplyCustomizationData was called with uninitialized customization data. Intialize prior to "
				 "triggering this call!"));
		return;
	}
	TArray<float> values = customizationData.Data;
	AProxmeshManager::SetCustomPrimitiveDataOnHandles(mInstanceHandles, values, true);
	// Materials of meshes that are drawn by themselves have pattern and material the other way round.
	values.Swap(7, 8);
	ForEachComponent<UMeshComponent>(false,
		[&values](UMeshComponent* mesh)
		{
			for (int32 index = 0; index < values.Num(); ++index)
			{
				mesh->SetCustomPrimitiveDataFloat(index, values[index]);
			}
		});
}

void AQPBuildable::OnRep_CustomizationData()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!HasAuthority())
	{
		if (!gameState)
		{
			return;
		}
		mCustomizationData.Initialize(gameState);
	}
	ApplyCustomizationData_Native(mCustomizationData);
}
