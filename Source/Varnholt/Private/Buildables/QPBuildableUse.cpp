#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPOutlineComponent.h"
#include "Items/QPBuildDescriptor.h"
#include "Player/QPPlayerController.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipeManager.h"
#include "VarnholtLog.h"

void AQPBuildable::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (mIsDismantled)
	{
		return;
	}
	check(byCharacter);
	const AQPPlayerController* const player =
		mInteractWidgetClass && byCharacter->IsLocallyControlled() ? byCharacter->GetQPPlayerController() : nullptr;
	if (AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr)
	{
		hud->OpenInteractUI(mInteractWidgetClass, this);
	}
}

void AQPBuildable::OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	check(byCharacter);
}

FText AQPBuildable::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return FText::Format(
		FText::FromStringTable(TEXT("Buildables_UI"), TEXT("Buildables/LookAtDescription/DefaultConfigure/Pattern")),
		byCharacter->GetUseKeyName(), mDisplayName);
}

// Players who have the building's window open. Server only

void AQPBuildable::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	check(player);
	check(HasAuthority());
	if (mInteractingPlayers.Contains(player))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::RegisterInteractingPlayer, '%s' is already registered."), *GetName(),
			*player->GetName());
		return;
	}
	for (int32 index = mInteractingPlayers.Num() - 1; index >= 0; --index)
	{
		const AQPCharacterPlayer* const present = mInteractingPlayers[index];
		if (!IsValid(present))
		{
			UE_LOG(LogFactory, Warning,
				TEXT("%s::RegisterInteractingPlayer, invalid player '%s' found in list, forgot to unregister?"), *GetName(),
				present ? *present->GetName() : TEXT("None"));
			mInteractingPlayers.RemoveAt(index);
		}
	}
	UE_LOG(LogFactory, Verbose, TEXT("%s::RegisterInteractingPlayer, register '%s'."), *GetName(), *player->GetName());
	mInteractingPlayers.Add(player);
	RegisterInteractingPlayerWithCircuit(player);
	if (mToggleDormancyOnInteraction)
	{
		SetNetDormancy(DORM_Awake);
	}
	if (mForceNetUpdateOnRegisterPlayer)
	{
		ForceNetUpdate();
	}
}

void AQPBuildable::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	check(player);
	check(HasAuthority());
	UE_LOG(LogFactory, Verbose, TEXT("%s::UnregisterInteractingPlayer, unregister '%s'."), *GetName(), *player->GetName());
	if (mInteractingPlayers.Remove(player) > 0)
	{
		UnregisterInteractingPlayerWithCircuit(player);
	}
	else
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::UnregisterInteractingPlayer, '%s' is not registered."), *GetName(),
			*player->GetName());
	}
	if (mForceNetUpdateOnRegisterPlayer)
	{
		ForceNetUpdate();
	}
}

void AQPBuildable::RegisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player)
{
	if (!mInteractionRegisterPlayerWithCircuit)
	{
		return;
	}
	ForEachComponent<UQPPowerConnectionComponent>(false,
		[player](UQPPowerConnectionComponent* connection)
		{
			connection->ShowCircuitToUsers();
			if (UQPPowerCircuit* const circuit = connection->GetPowerCircuit())
			{
				circuit->RegisterInteractingPlayer(player);
			}
		});
}

void AQPBuildable::UnregisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player)
{
	if (!mInteractionRegisterPlayerWithCircuit)
	{
		return;
	}
	ForEachComponent<UQPPowerConnectionComponent>(false,
		[player](const UQPPowerConnectionComponent* connection)
		{
			if (UQPPowerCircuit* const circuit = connection->GetPowerCircuit())
			{
				circuit->UnregisterInteractingPlayer(player);
			}
		});
}

void AQPBuildable::CloseAllInteractUIsWithBuildable() const
{
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		const APlayerController* const player = it->Get();
		const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
		TArray<UQPInteractWidget*> windows;
		if (hud && hud->GetGameUI())
		{
			hud->GetGameUI()->GetInteractWidgetsOfInteractObject(this, windows);
		}
		for (UQPInteractWidget* const window : windows)
		{
			hud->GetGameUI()->PopWidget(window);
		}
	}
}

// Outline of the building while a player looks at it

void AQPBuildable::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (!mIsDismantled && byCharacter && !byCharacter->IsInSelvoMode())
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_USABLE);
	}
}

void AQPBuildable::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

void AQPBuildable::StartIsLookedAtForConnection(AQPCharacterPlayer* byCharacter, UQPCircuitConnectionComponent*)
{
	if (!mIsDismantled)
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_HOLOGRAMLINE);
	}
}

void AQPBuildable::StopIsLookedAtForConnection(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

bool AQPBuildable::CanBeSampled_Implementation() const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	if (!recipes)
	{
		return false;
	}
	if (recipes->IsBuildingAvailable(GetClass()))
	{
		return true;
	}
	const TSubclassOf<UQPBuildDescriptor> descriptor = mOriginalBuildableVariant ? GetBuiltWithDescriptor().Get() : nullptr;
	return descriptor && UQPBuildDescriptor::GetBuildClass(descriptor).Get() == mOriginalBuildableVariant.Get() &&
		   recipes->IsBuildingAvailable(mOriginalBuildableVariant);
}
