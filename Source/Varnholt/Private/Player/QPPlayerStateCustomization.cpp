#include "Character/QPCharacterPlayer.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerState.h"

void AQPPlayerState::SetPlayerCustomizationData(const FPlayerCustomizationData& NewCustomizationData)
{
	if (!HasAuthority())
	{
		Server_SetPlayerCustomizationData(NewCustomizationData);
		mOwnLooks.Make(NewCustomizationData);
		WaitForAnswers();
	}
	mPlayerCustomizationData = NewCustomizationData;
	ForceNetUpdate();
	mOnPlayerCustomizationDataChanged.Broadcast(mPlayerCustomizationData);
}

void AQPPlayerState::OnRep_PlayerCustomizationData()
{
	mOwnLooks.Hear(mPlayerCustomizationData);
	mOnPlayerCustomizationDataChanged.Broadcast(mPlayerCustomizationData);
}

void AQPPlayerState::Server_SetPlayerCustomizationData_Implementation(const FPlayerCustomizationData& NewCustomizationData)
{
	SetPlayerCustomizationData(NewCustomizationData);
}

void AQPPlayerState::SetPlayerEquipmentCustomizationData(
	TSubclassOf<AQPEquipment> EquipmentType, TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> NewSkin)
{
	FPlayerCustomizationData data = mPlayerCustomizationData;
	TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>>& skins = data.EquipmentCustomizationDesc;
	const int32 present = skins.IndexOfByPredicate([&](const TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>& skin)
		{ return UQPPlayerEquipmentSkinCustomizationDesc::IsSkinSupportedForEquipment(skin, EquipmentType); });
	if (present != INDEX_NONE)
	{
		skins[present] = NewSkin;
	}
	else
	{
		skins.AddUnique(NewSkin);
	}
	// Null stands for no skin, and is not stored.
	skins.Remove(nullptr);
	SetPlayerCustomizationData(data);
}

TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> AQPPlayerState::GetCurrentSkinDescForEquipment(
	TSubclassOf<AQPEquipment> EquipmentType) const
{
	for (const TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>& skin : mPlayerCustomizationData.EquipmentCustomizationDesc)
	{
		if (UQPPlayerEquipmentSkinCustomizationDesc::IsSkinSupportedForEquipment(skin, EquipmentType))
		{
			return skin;
		}
	}
	return nullptr;
}

void AQPPlayerState::SetPlayerColorData(const FPlayerColorData& color)
{
	mPlayerColorData = color;
	Native_OnPlayerColorDataUpdated();
}

void AQPPlayerState::Native_OnPlayerColorDataUpdated()
{
	if (HasAuthority())
	{
		UpdateOwningPawnActorRepresentation();
	}
	if (AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(GetPawn()))
	{
		character->UpdatePlayerStatus();
	}
	mOnColorDataUpdated.Broadcast(this);
}

void AQPPlayerState::UpdateOwningPawnActorRepresentation() const
{
	if (IQPActorRepresentationInterface* const mark = Cast<IQPActorRepresentationInterface>(GetPawn()))
	{
		mark->UpdateRepresentation();
	}
}

void AQPPlayerState::SetPlayerCustomizationSlotData(FFactoryCustomizationColorSlot customColorData)
{
	if (!HasAuthority())
	{
		Server_SetPlayerCustomizationSlotData(customColorData);
		mOwnPaint.Make(customColorData);
		WaitForAnswers();
	}
	mCustomColorData = customColorData;
}

void AQPPlayerState::Server_SetPlayerCustomizationSlotData_Implementation(FFactoryCustomizationColorSlot customColorData)
{
	SetPlayerCustomizationSlotData(customColorData);
}

bool AQPPlayerState::GetAndSetFirstTimeEquipped(const AQPEquipment* equipment)
{
	const int32 known = mRememberedFirstTimeEquipmentClasses.Num();
	return mRememberedFirstTimeEquipmentClasses.AddUnique(equipment->GetClass()) == known;
}
