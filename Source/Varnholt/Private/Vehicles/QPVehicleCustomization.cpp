#include "Character/QPCharacterPlayer.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Customization/QPPlayerCustomizationData.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPOutlineComponent.h"
#include "Player/QPPlayerState.h"
#include "Vehicles/QPVehicle.h"

// Colors and skins. The server decides, and the clients apply the replicated data.

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> AQPVehicle::GetDefaultSwatchCustomizationOverride(
	const UObject* worldContext) const
{
	return UQPSwatchGroup::GetDefaultSwatch(worldContext->GetWorld(), mSwatchGroup);
}

void AQPVehicle::SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData)
{
	SetCustomizationData_Native(customizationData, false);
}

void AQPVehicle::ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData)
{
	ApplyCustomizationData_Native(customizationData);
}

void AQPVehicle::SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride)
{
	const FFactoryCustomizationData previous = mCustomizationData;
	if (fullOverride)
	{
		mCustomizationData = customizationData;
	}
	else
	{
		mCustomizationData.InlineCombine(customizationData);
	}
	mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
	OnCustomizationDataSet(previous);
	OnRep_CustomColorData();
	ForceNetUpdate();
}

void AQPVehicle::OnCustomizationDataSet(const FFactoryCustomizationData& previousData)
{
	if (!previousData.SwatchDesc && mCustomizationData.SwatchDesc)
	{
		// A player has painted the vehicle, so it no longer takes the colors of its owner.
		SetMatchCustomizationWithPlayerState(false);
	}
}

void AQPVehicle::OnRep_CustomColorData()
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
	mCustomizationData.NeedsSkinUpdate |= Exchange(mWornSkin, mCustomizationData.SkinDesc) != mCustomizationData.SkinDesc;
	ApplyCustomizationData_Native(mCustomizationData);
	mCustomizationData.NeedsSkinUpdate = false;
}

void AQPVehicle::ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData)
{
	if (customizationData.NeedsSkinUpdate)
	{
		ApplySkinData(customizationData.SkinDesc);
	}
	ApplyMeshPrimitiveData(customizationData);
	OnCustomizationDataApplied(customizationData);
}

void AQPVehicle::ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData)
{
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, customizationData, mCustomizationData.ColorSlot);
}

void AQPVehicle::ApplySkinData(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc)
{
	if (mFactorySkinClass && UQPFactorySkinActorData::ApplySkin(this, mFactorySkinClass, skinDesc))
	{
		OnSkinCustomizationApplied(skinDesc);
	}
}

// Colors of the player who built the vehicle

void AQPVehicle::SetOwningPlayerState(AQPPlayerState* playerState)
{
	if (HasAuthority() && playerState != mOwningPlayerState)
	{
		AQPPlayerState* const previous = Exchange(mOwningPlayerState, playerState);
		OnRep_OwningPlayerState(previous);
	}
}

void AQPVehicle::OnRep_OwningPlayerState(AQPPlayerState* previousPlayerState)
{
	if (HasAuthority() && mMatchCustomizationDataWithPlayerState)
	{
		ListenToOwner(previousPlayerState, false);
		ListenToOwner(mOwningPlayerState, true);
		UpdateCustomizationDataFromPlayerState();
	}
}

void AQPVehicle::SetMatchCustomizationWithPlayerState(bool shouldMatch)
{
	if (shouldMatch != mMatchCustomizationDataWithPlayerState)
	{
		mMatchCustomizationDataWithPlayerState = shouldMatch;
		ListenToOwner(mOwningPlayerState, shouldMatch);
		UpdateCustomizationDataFromPlayerState();
	}
}

void AQPVehicle::ListenToOwner(AQPPlayerState* playerState, bool listen)
{
	if (IsValid(playerState))
	{
		playerState->mOnPlayerCustomizationDataChanged.RemoveAll(this);
		if (listen)
		{
			playerState->mOnPlayerCustomizationDataChanged.AddUniqueDynamic(this, &AQPVehicle::OnPlayerCustomizationDataChanged);
		}
	}
}

void AQPVehicle::UpdateCustomizationDataFromPlayerState()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!mMatchCustomizationDataWithPlayerState || !IsValid(mOwningPlayerState.Get()) || !gameState)
	{
		return;
	}
	const FPlayerCustomizationData& looks = mOwningPlayerState->GetPlayerCustomizationData();
	mCustomizationData.SwatchDesc = nullptr;
	mCustomizationData.ColorSlot = FFactoryCustomizationColorSlot::CustomID;
	mCustomizationData.OverrideColorData.PrimaryColor = looks.PrimaryColor;
	mCustomizationData.OverrideColorData.SecondaryColor = looks.SecondaryColor;
	mCustomizationData.Initialize(gameState);
	OnRep_CustomColorData();
	ForceNetUpdate();
}

// Outline for the paint gun

void AQPVehicle::StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid)
{
	if (!mIsPendingDismantle && byCharacter && !byCharacter->IsInSelvoMode())
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, isValid ? EOutlineColor::OC_HOLOGRAM : EOutlineColor::OC_RED);
	}
}

void AQPVehicle::StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter)
{
	Execute_StopIsLookedAt(this, byCharacter, FUseState());
}
