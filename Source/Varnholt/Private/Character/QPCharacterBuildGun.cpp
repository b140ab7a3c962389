#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Player/QPPlayerController.h"
#include "PlayerKeys.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

// The client asks the server to equip the build gun. SetPendingEntryState sets the state in which the gun starts, such as building.

bool AQPCharacterPlayer::IsBuildGunEquipped() const
{
	return IsValid(mBuildGun.Get()) && mBuildGun->IsEquipped();
}

bool AQPCharacterPlayer::MayTakeBuildGun(bool isForDismantling) const
{
	const AQPPlayerController* const player = GetQPPlayerController();
	if (player)
	{
		const FDisabledInputGate gate = player->GetDisabledInputGate();
		const bool isForbidden = player->IsInTutorialMode() ? (isForDismantling ? gate.mDismantle : gate.mBuildGun)
															: gate.mBuildGun || gate.mHotbar || gate.mDismantle;
		if (isForbidden)
		{
			return false;
		}
	}
	return IsValid(mBuildGun.Get()) && IsAliveAndWell() && !IsDrivingVehicle() && !IsInPortal();
}

bool AQPCharacterPlayer::CanEquipBuildGun() const
{
	return MayTakeBuildGun(false);
}

bool AQPCharacterPlayer::CanEquipBuildGunForDismantle() const
{
	return MayTakeBuildGun(true);
}

bool AQPCharacterPlayer::CanEquipBuildGunForPaint() const
{
	const AQPGameState* const game = AQPGameState::Find(GetWorld());
	return MayTakeBuildGun(false) && MayTakeBuildGun(true) && game && game->IsCustomizerRecipeUnlocked();
}

void AQPCharacterPlayer::TakeBuildGun(EBuildGunState state)
{
	if (!mBuildGun->IsEquipped())
	{
		mBuildGun->SetPendingEntryState(state);
		Server_SetOverrideEquipment(mBuildGun);
	}
}

bool AQPCharacterPlayer::UnequipBuildGun()
{
	if (!IsBuildGunEquipped())
	{
		return false;
	}
	Server_ClearOverrideEquipment(mBuildGun);
	mKeys->mGunPutAwayTime = IsBuildGunEquipped() ? GetWorld()->GetTimeSeconds() : -1.;
	return true;
}

bool AQPCharacterPlayer::FKeys::WaitForGun(TFunction<void()> wish)
{
	// Maximum time to wait until the server has put the gun away, in seconds.
	constexpr double Patience = 2.;
	const bool isWaiting = mGunPutAwayTime >= 0. && mPlayer.GetWorld()->GetTimeSeconds() < mGunPutAwayTime + Patience;
	mNextWishForGun = isWaiting ? MoveTemp(wish) : TFunction<void()>();
	return isWaiting;
}

void AQPCharacterPlayer::FKeys::FollowWishForGun()
{
	if (mGunPutAwayTime >= 0. && !mPlayer.IsBuildGunEquipped())
	{
		mGunPutAwayTime = -1.;
		if (const TFunction<void()> wish = Exchange(mNextWishForGun, {}))
		{
			wish();
		}
	}
}

void AQPCharacterPlayer::OpenBuildGunMenu(EMenuStateSection section)
{
	mBuildGun->SetMenuStateSection(section, true);
	if (mBuildGun->IsEquipped())
	{
		mBuildGun->GotoMenuState();
	}
	else
	{
		TakeBuildGun(EBuildGunState::BGS_MENU);
	}
}

void AQPCharacterPlayer::EquipBuildGunAndGoToMenuState()
{
	if (CanEquipBuildGun())
	{
		OpenBuildGunMenu(EMenuStateSection::MSS_BUILD);
	}
}

void AQPCharacterPlayer::ToggleBuildGun()
{
	if (!CanEquipBuildGun() || mKeys->WaitForGun([this] { ToggleBuildGun(); }))
	{
		return;
	}
	const bool isBuilding =
		mBuildGun->IsInState(EBuildGunState::BGS_BUILD) || mBuildGun->GetMenuStateSection() == EMenuStateSection::MSS_BUILD;
	if (!isBuilding || !UnequipBuildGun())
	{
		EquipBuildGunAndGoToMenuState();
	}
}

/** Returns true if the player can paint now. If painting is not unlocked yet, tells the player. */
static bool CanPaintOrTell(const AQPCharacterPlayer& player)
{
	const AQPGameState* const game = AQPGameState::Find(player.GetWorld());
	const AQPPlayerController* const controller = player.GetQPPlayerController();
	UQPGameUI* const gameUI = controller ? controller->GetGameUI() : nullptr;
	if (gameUI && game && !game->IsCustomizerRecipeUnlocked())
	{
		gameUI->ShowTextNotification(FText::FromStringTable(TEXT("Messages_UI"), TEXT("Paint/NotUnlocked")));
	}
	return player.CanEquipBuildGunForPaint();
}

void AQPCharacterPlayer::ToggleBuildGunPaint()
{
	if (!CanPaintOrTell(*this) || mKeys->WaitForGun([this] { ToggleBuildGunPaint(); }))
	{
		return;
	}
	const bool isPainting =
		mBuildGun->IsInState(EBuildGunState::BGS_PAINT) || mBuildGun->GetMenuStateSection() == EMenuStateSection::MSS_CUSTOMIZE;
	if (!isPainting || !UnequipBuildGun())
	{
		OpenBuildGunMenu(EMenuStateSection::MSS_CUSTOMIZE);
	}
}

void AQPCharacterPlayer::HotKeyRecipe(TSubclassOf<UQPRecipe> recipe)
{
	if (!CanEquipBuildGun() || mKeys->WaitForGun([this, recipe] { HotKeyRecipe(recipe); }))
	{
		return;
	}
	if (!mBuildGun->CompareActiveRecipeTo(recipe) || !UnequipBuildGun())
	{
		TakeBuildGun(EBuildGunState::BGS_BUILD);
		mBuildGun->GotoBuildState(recipe);
	}
}

void AQPCharacterPlayer::HotKeyPaint(TSubclassOf<UQPCustomizationRecipe> recipe)
{
	if (!CanPaintOrTell(*this) || mKeys->WaitForGun([this, recipe] { HotKeyPaint(recipe); }))
	{
		return;
	}
	if (!mBuildGun->CompareActiveCustomizationRecipeTo(recipe) || !UnequipBuildGun())
	{
		TakeBuildGun(EBuildGunState::BGS_PAINT);
		mBuildGun->GotoPaintState(recipe, true);
	}
}

void AQPCharacterPlayer::HotKeyDismantle()
{
	if (!CanEquipBuildGunForDismantle() || mKeys->WaitForGun([this] { HotKeyDismantle(); }))
	{
		return;
	}
	if (!mBuildGun->IsInState(EBuildGunState::BGS_DISMANTLE) || !UnequipBuildGun())
	{
		mBuildGun->GotoDismantleState();
		TakeBuildGun(EBuildGunState::BGS_DISMANTLE);
	}
}

void AQPCharacterPlayer::HotKeyBlueprint(const FString& blueprintName)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	UQPBlueprintDescriptor* const descriptor = blueprints ? blueprints->GetBlueprintDescriptorByName(blueprintName) : nullptr;
	if (!CanEquipBuildGun() || !descriptor || mKeys->WaitForGun([this, blueprintName] { HotKeyBlueprint(blueprintName); }))
	{
		return;
	}
	const TSubclassOf<UQPRecipe> recipe(UQPBlueprintSettings::Get()->mBlueprintRecipeClass.LoadSynchronous());
	if (!recipe)
	{
		UE_LOG(LogGame, Error, TEXT("HotKeyBlueprint: No blueprint recipe class selected in QP Blueprint Settings"));
		return;
	}
	if (mBuildGun->IsBlueprintDescriptorActive(descriptor) && UnequipBuildGun())
	{
		blueprints->SetActiveBlueprintHologramDescriptor(nullptr);
		return;
	}
	TakeBuildGun(EBuildGunState::BGS_BUILD);
	blueprints->SetActiveBlueprintHologramDescriptor(descriptor);
	mBuildGun->GotoBuildState(recipe);
}

void AQPCharacterPlayer::Input_ToggleBuildGunBuild(const FInputActionValue&)
{
	ToggleBuildGun();
}

void AQPCharacterPlayer::Input_ToggleBuildGunDismantle(const FInputActionValue&)
{
	HotKeyDismantle();
}

void AQPCharacterPlayer::Input_ToggleBuildGunPaint(const FInputActionValue&)
{
	ToggleBuildGunPaint();
}

void AQPCharacterPlayer::Input_CloseBuildGunMenu(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero() || !IsBuildGunEquipped())
	{
		return;
	}
	if (mBuildGun->IsInState(EBuildGunState::BGS_MENU))
	{
		UnequipBuildGun();
	}
	else if (mBuildGun->IsInState(EBuildGunState::BGS_BUILD))
	{
		const UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(mBuildGun->GetCurrentState());
		OpenBuildGunMenu(build && build->IsPlacingBlueprint() ? EMenuStateSection::MSS_BLUEPRINT : EMenuStateSection::MSS_BUILD);
	}
}

void AQPCharacterPlayer::Input_SampleBuilding(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero() || !CanEquipBuildGun() || mBuildGun->IsEquipped())
	{
		return;
	}
	FHitResult hit;
	mBuildGun->TraceForBuildingSample(this, hit);
	const AQPBuildable* const buildable = Cast<AQPBuildable>(hit.GetActor());
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(hit.GetActor());
	// Lightweight buildings have no actors, so the trace returns their subsystem.
	if ((IsValid(buildable) && buildable->CanBeSampled()) || (IsValid(vehicle) && vehicle->CanBeSampled()) ||
		Cast<AQPLightweightBuildableSubsystem>(hit.GetActor()))
	{
		TakeBuildGun(EBuildGunState::BGS_BUILD);
		mBuildGun->TryBuildSample();
	}
}
