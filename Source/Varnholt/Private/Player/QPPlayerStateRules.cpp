#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

// Rules and choices. A player has own rules, taken from those of the world once; on the player's machine, the world's rules show them and
// change them. How to live with creatures and death is an option of the person.

static const struct
{
	const TCHAR* Option;
	bool FPlayerRules::*IsOn;
	void (AQPPlayerState::*Set)(bool);
} Switches[] = {
	{TEXT("QP.PlayerRules.NoBuildCost"), &FPlayerRules::NoBuildCost, &AQPPlayerState::SetNoBuildCost},
	{TEXT("QP.PlayerRules.FlightMode"), &FPlayerRules::FlightMode, &AQPPlayerState::SetFlightMode},
	{TEXT("QP.PlayerRules.GodMode"), &FPlayerRules::GodMode, &AQPPlayerState::SetGodMode},
};

static const TCHAR* const HostilityOption = TEXT("QP.PlayerRules.CreatureHostilityMode");
static const TCHAR* const KeepInventoryOption = TEXT("QP.PlayerRules.KeepInventory");

void AQPPlayerState::SetupPlayerRules()
{
	const UQPAdvancedGameSettings* const worldRules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (worldRules && HasAuthority() && !Exchange(mPlayerRules.HasInitialized, true))
	{
		for (const auto& rule : Switches)
		{
			mPlayerRules.*rule.IsOn = worldRules->GetBoolOptionValue(rule.Option);
		}
	}
}

void AQPPlayerState::SubscribeToPlayerRules()
{
	UQPAdvancedGameSettings* const worldRules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (!worldRules)
	{
		return;
	}
	PushPlayerRulesToAdvancedGameSettings();
	for (const auto& rule : Switches)
	{
		const auto change = [this, set = rule.Set](const FString&, const FVariant& value)
		{
			if (!mIsShowingRule)
			{
				(this->*set)(value.GetValueOr(false));
			}
		};
		worldRules->SubscribeToOptionUpdate(rule.Option, FOnOptionUpdated::CreateWeakLambda(this, change));
	}
}

void AQPPlayerState::PushPlayerRulesToAdvancedGameSettings()
{
	for (const auto& rule : Switches)
	{
		ShowRule(rule.Option, mPlayerRules.*rule.IsOn);
	}
}

void AQPPlayerState::ShowRule(const TCHAR* option, bool value)
{
	UQPAdvancedGameSettings* const worldRules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	// One that shows the rule already may hold a choice that is still to be applied.
	if (worldRules && HasLocalNetOwner() && worldRules->GetOptionValue(option) != FVariant(value))
	{
		// It comes back as a change, but not as one that the player wants.
		const TGuardValue guard(mIsShowingRule, true);
		worldRules->ForceSetOptionValue(option, FVariant(value), this);
	}
}

void AQPPlayerState::OnRep_PlayerRules()
{
	mOwnRules.Hear(mPlayerRules);
	PushPlayerRulesToAdvancedGameSettings();
}

void AQPPlayerState::SetRule(bool FPlayerRules::*rule, bool value)
{
	mPlayerRules.*rule = value;
	if (!HasAuthority())
	{
		mOwnRules.Make(mPlayerRules);
		WaitForAnswers();
	}
	PushPlayerRulesToAdvancedGameSettings();
}

// Options are open to the dead, too, and would go on showing what was refused.

void AQPPlayerState::SetNoBuildCost(bool noBuildCost)
{
	if (!HasAuthority())
	{
		Server_SetNoBuildCost(noBuildCost);
	}
	SetRule(&FPlayerRules::NoBuildCost, noBuildCost);
}

QP_SERVER_CALL(AQPPlayerState, Server_SetNoBuildCost).EvenDead();
void AQPPlayerState::Server_SetNoBuildCost_Implementation(bool noBuildCost)
{
	SetNoBuildCost(noBuildCost);
}

void AQPPlayerState::SetFlightMode(bool flightMode)
{
	if (!HasAuthority())
	{
		Server_SetFlightMode(flightMode);
	}
	SetRule(&FPlayerRules::FlightMode, flightMode);
	if (AQPCharacterPlayer* const character = HasAuthority() ? GetPawn<AQPCharacterPlayer>() : nullptr)
	{
		character->UpdateFlyingIsToggleable();
	}
}

QP_SERVER_CALL(AQPPlayerState, Server_SetFlightMode).EvenDead();
void AQPPlayerState::Server_SetFlightMode_Implementation(bool flightMode)
{
	SetFlightMode(flightMode);
}

void AQPPlayerState::SetGodMode(bool godMode)
{
	if (!HasAuthority())
	{
		Server_SetGodMode(godMode);
	}
	SetRule(&FPlayerRules::GodMode, godMode);
}

QP_SERVER_CALL(AQPPlayerState, Server_SetGodMode).EvenDead();
void AQPPlayerState::Server_SetGodMode_Implementation(bool godMode)
{
	SetGodMode(godMode);
}

// The person's options.

/** An option's number as one of three modes. */
template <typename ModeType>
static ModeType ToMode(int32 value)
{
	return ModeType(FMath::Clamp(value, 0, 2));
}

void AQPPlayerState::SetupPlayerSettings()
{
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	if (!options)
	{
		return;
	}
	SetCreatureHostility(ToMode<EPlayerHostilityMode>(options->GetIntOptionValue(HostilityOption)));
	SetKeepInventory(ToMode<EPlayerKeepInventoryMode>(options->GetIntOptionValue(KeepInventoryOption)));
	options->SubscribeToOptionUpdate(
		HostilityOption, FOnOptionUpdated::CreateUObject(this, &AQPPlayerState::OnCreatureHostilityModeUpdated));
	options->SubscribeToOptionUpdate(
		KeepInventoryOption, FOnOptionUpdated::CreateUObject(this, &AQPPlayerState::OnKeepInventoryUpdated));
}

void AQPPlayerState::SetCreatureHostility(EPlayerHostilityMode hostility)
{
	if (!HasAuthority())
	{
		Server_SetCreatureHostility(hostility);
	}
	mCreatureHostilityMode = hostility;
}

QP_SERVER_CALL(AQPPlayerState, Server_SetCreatureHostility).EvenDead();
void AQPPlayerState::Server_SetCreatureHostility_Implementation(EPlayerHostilityMode hostility)
{
	SetCreatureHostility(hostility);
}

void AQPPlayerState::OnCreatureHostilityModeUpdated(const FString& option, const FVariant& value)
{
	SetCreatureHostility(ToMode<EPlayerHostilityMode>(value.GetValueOr(0)));
}

void AQPPlayerState::SetKeepInventory(EPlayerKeepInventoryMode keepInventoryMode)
{
	if (HasAuthority())
	{
		mKeepInventoryMode = keepInventoryMode;
	}
	else
	{
		Server_SetKeepInventory(keepInventoryMode);
	}
}

QP_SERVER_CALL(AQPPlayerState, Server_SetKeepInventory).EvenDead();
void AQPPlayerState::Server_SetKeepInventory_Implementation(EPlayerKeepInventoryMode keepInventoryMode)
{
	SetKeepInventory(keepInventoryMode);
}

void AQPPlayerState::OnKeepInventoryUpdated(const FString& option, const FVariant& value)
{
	SetKeepInventory(ToMode<EPlayerKeepInventoryMode>(value.GetValueOr(0)));
}

// Slots and costs.

void AQPPlayerState::AddArmSlots(int32 slotsToAdd)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("Called AddArmSlots in playerstate from client. Doing nothing!"));
		return;
	}
	mNumArmSlots += slotsToAdd;
}

void AQPPlayerState::UpdateNumObservedInventorySlots()
{
	if (!HasAuthority())
	{
		Server_UpdateNumObservedInventorySlots();
	}
	if (const AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(GetPawn()))
	{
		mNumObservedInventorySlots = character->GetInventory()->GetSizeLinear();
	}
}

QP_SERVER_CALL(AQPPlayerState, Server_UpdateNumObservedInventorySlots).EvenDead();
void AQPPlayerState::Server_UpdateNumObservedInventorySlots_Implementation()
{
	UpdateNumObservedInventorySlots();
}

void AQPPlayerState::SetTakeFromInventoryBeforeCentralStorage(bool takeFromInventoryBeforeCentralStorage)
{
	if (!HasAuthority())
	{
		Server_SetTakeFromInventoryBeforeCentralStorage(takeFromInventoryBeforeCentralStorage);
	}
	mTakeFromInventoryBeforeCentralStorage = takeFromInventoryBeforeCentralStorage;
}

QP_SERVER_CALL(AQPPlayerState, Server_SetTakeFromInventoryBeforeCentralStorage).EvenDead();
void AQPPlayerState::Server_SetTakeFromInventoryBeforeCentralStorage_Implementation(bool takeFromInventoryBeforeCentralStorage)
{
	SetTakeFromInventoryBeforeCentralStorage(takeFromInventoryBeforeCentralStorage);
}
