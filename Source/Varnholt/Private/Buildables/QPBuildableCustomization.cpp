#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/MeshComponent.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPOutlineComponent.h"
#include "VarnholtLog.h"

void AQPBuildable::EnsureSwatch()
{
	if (!mCustomizationData.SwatchDesc)
	{
		mCustomizationData.SwatchDesc = GetDefaultSwatchCustomizationOverride(this);
	}
	mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> AQPBuildable::GetDefaultSwatchCustomizationOverride(
	const UObject* worldContext) const
{
	return UQPSwatchGroup::GetDefaultSwatch(worldContext->GetWorld(), mSwatchGroup, mDefaultSwatchCustomizationOverride);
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
		MarkChanged(mColorSlot);
	}
	MarkChanged(mCustomizationData);
	ShowCustomization();
	if (mIsLightweightTemporary && Exchange(mTemporaryHasModifiedCustomizationData, false))
	{
		if (AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld()))
		{
			subsystem->CopyCustomizationDataFromTemporaryToInstance(this);
		}
	}
	if (mBlueprintDesigner)
	{
		mBlueprintDesigner->OnBuildableChangedInsideDesigner(this);
	}
}

void AQPBuildable::ShowCustomization()
{
	mCustomizationData.NeedsSkinUpdate |= Exchange(mWornSkin, mCustomizationData.SkinDesc) != mCustomizationData.SkinDesc;
	ApplyCustomizationData_Native(mCustomizationData);
	mCustomizationData.NeedsSkinUpdate = false;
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
	if (customizationData.NeedsSkinUpdate)
	{
		ApplySkinData(customizationData.SkinDesc);
	}
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, customizationData, mCustomizationData.ColorSlot);
	ForEachComponent<UQPColoredInstanceMeshProxy>(
		false, [&customizationData](UQPColoredInstanceMeshProxy* mesh) { mesh->SetCustomizationData(customizationData); });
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
	ShowCustomization();
	Native_OnMaterialInstancesUpdated();
}

void AQPBuildable::ApplyHasPowerCustomData()
{
	mCustomizationData.HasPower = uint8(GetEmissivePower());
	mCustomizationData.UpdateHasPowerData();
	ForEachComponent<UMeshComponent>(false,
		[this](UMeshComponent* mesh)
		{
			UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(mesh);
			if (proxy)
			{
				proxy->SetHasPowerData(mCustomizationData.HasPower);
			}
			if (!proxy || proxy->TakesCustomization())
			{
				mesh->SetCustomPrimitiveDataFloat(CustomizationValue::HasPower, mCustomizationData.HasPower);
			}
		});
}

void AQPBuildable::ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData)
{
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, customizationData, mCustomizationData.ColorSlot);
}

void AQPBuildable::StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid)
{
	if (!mIsDismantled && byCharacter && !byCharacter->IsInSelvoMode())
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, isValid ? EOutlineColor::OC_HOLOGRAMLINE : EOutlineColor::OC_RED);
	}
}

void AQPBuildable::StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

void AQPBuildable::ApplySkinData(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc)
{
	if (!mFactorySkinClass)
	{
		return;
	}
	// Instances are grouped by their materials, so the meshes must not be instanced while their materials change.
	const auto setInstanced = [this](bool instanced)
	{
		ForEachComponent<UQPColoredInstanceMeshProxy>(
			false, [instanced](UQPColoredInstanceMeshProxy* mesh) { mesh->SetInstanced(instanced); });
	};
	setInstanced(false);
	const bool isApplied = UQPFactorySkinActorData::ApplySkin(this, mFactorySkinClass, skinDesc);
	setInstanced(true);
	if (isApplied)
	{
		OnSkinCustomizationApplied(skinDesc);
	}
}

const TArray<TObjectPtr<UMeshComponent>>& AQPBuildable::GetMainMeshes()
{
	if (mCachedMainMeshes.IsEmpty())
	{
		ForEachComponent<UMeshComponent>(false,
			[this](UMeshComponent* mesh)
			{
				if (mesh->GetName().Contains(TEXT("MainMesh")))
				{
					mCachedMainMeshes.Add(mesh);
				}
			});
	}
	return mCachedMainMeshes;
}
