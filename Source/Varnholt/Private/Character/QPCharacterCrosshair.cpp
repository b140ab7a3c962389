#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunState.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Engine/GameInstance.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceNodeBase.h"
#include "Vehicles/QPVehicle.h"

ECrosshairState AQPCharacterPlayer::GetActiveCrosshairState() const
{
	const AActor* const seen = GetBestUsableActor();
	const AQPResourceNodeBase* const node = Cast<AQPResourceNodeBase>(seen);
	if (node && !UQPResourceDescriptor::CanBeHandMined(node->GetResourceClass()))
	{
		return ECrosshairState::ECS_Default;
	}
	if (IsValid(mBuildGun) && mBuildGun->IsInState(EBuildGunState::BGS_BUILD))
	{
		return ECrosshairState::ECS_Build;
	}
	if (IsValid(mBuildGun) && mBuildGun->IsInState(EBuildGunState::BGS_DISMANTLE))
	{
		return ECrosshairState::ECS_Dismantle;
	}
	if (Cast<AQPBuildable>(seen))
	{
		return Cast<AQPBuildableConveyorBelt>(seen) ? ECrosshairState::ECS_Default : ECrosshairState::ECS_GeneralUse;
	}
	if (Cast<AQPVehicle>(seen))
	{
		return ECrosshairState::ECS_Vehicle;
	}
	const bool isUsable = seen && !(seen->Implements<UQPUseableInterface>() && !IQPUseableInterface::Execute_IsUseable(seen));
	const bool aims = !seen && mActiveEquipments.ContainsByPredicate(
								   [](const AQPEquipment* equipment) { return Cast<AQPWeapon>(equipment) != nullptr; });
	return aims ? ECrosshairState::ECS_Weapon : isUsable ? ECrosshairState::ECS_PickUp : ECrosshairState::ECS_Default;
}

void AQPCharacterPlayer::SetupHUD()
{
	const AQPPlayerController* const player = GetQPPlayerController();
	AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	if (hud && hud->HasActorBegunPlay() && IsLocallyPossessed())
	{
		hud->AddPawnHUD(mPlayerHUDClass.LoadSynchronous(), this);
		UpdateHUDCrosshair();
	}
}

void AQPCharacterPlayer::RemoveHUD()
{
	const UGameInstance* const game = GetGameInstance();
	const AQPPlayerController* const player = game ? Cast<AQPPlayerController>(game->GetFirstLocalPlayerController()) : nullptr;
	// The player may already control another character, whose HUD has to stay.
	const bool hasOtherBody = player && player->GetPawn() && player->GetPawn() != this;
	if (UQPGameUI* const screen = player && !hasOtherBody ? player->GetGameUI() : nullptr)
	{
		screen->RemovePawnHUD();
	}
}

void AQPCharacterPlayer::UpdateHUDCrosshair()
{
	const AQPPlayerController* const player = IsLocallyControlled() ? GetQPPlayerController() : nullptr;
	if (AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr)
	{
		hud->UpdateCrosshairState(this);
	}
}
