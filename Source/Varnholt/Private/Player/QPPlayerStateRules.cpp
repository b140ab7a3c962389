#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

// Rules and settings of the player. The rules are copied once from those of the world. On the player's computer, the advanced game settings
// show and change them. Creature hostility and kept inventory are options of the user.

struct AQPPlayerState::FRuleSwitch
{
	const TCHAR* Option;
	bool FPlayerRules::*IsOn;
	void (AQPPlayerState::*OnUpdated)(const FString&, const FVariant&);

	static const FRuleSwitch All[];
};

const AQPPlayerState::FRuleSwitch AQPPlayerState::FRuleSwitch::All[] = {
	{TEXT("QP.PlayerRules.NoBuildCost"), &FPlayerRules::NoBuildCost, &AQPPlayerState::OnNoBuildCostUpdated},
	{TEXT("QP.PlayerRules.FlightMode"), &FPlayerRules::FlightMode, &AQPPlayerState::OnFlightModeUpdated},
	{TEXT("QP.PlayerRules.GodMode"), &FPlayerRules::GodMode, &AQPPlayerState::OnGodModeUpdated},
};

static const TCHAR* const HostilityOption = TEXT("QP.PlayerRules.CreatureHostilityMode");
static const TCHAR* const KeepInventoryOption = TEXT("QP.PlayerRules.KeepInventory");

void AQPPlayerState::SetupPlayerRules()
{
	const UQPAdvancedGameSettings* const worldRules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (worldRules && HasAuthority() && !Exchange(mPlayerRules.HasInitialized, true))
	{
		for (const FRuleSwitch& rule : FRuleSwitch::All)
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
	for (const FRuleSwitch& rule : FRuleSwitch::All)
	{
		worldRules->SubscribeToOptionUpdate(rule.Option, FOnOptionUpdated::CreateUObject(this, rule.OnUpdated));
	}
}

void AQPPlayerState::PushPlayerRulesToAdvancedGameSettings()
{
	for (const FRuleSwitch& rule : FRuleSwitch::All)
	{
		ShowRule(rule.Option, mPlayerRules.*rule.IsOn);
	}
}

void AQPPlayerState::ShowRule(const TCHAR* option, bool value)
{
	UQPAdvancedGameSettings* const worldRules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	// Skips an equal value. Setting it again would discard a pending change by the player.
	if (worldRules && HasLocalNetOwner() && worldRules->GetOptionValue(option) != FVariant(value))
	{
		// The option notifies this player state of the change. The guard marks the change as not made by the player.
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

void AQPPlayerState::SetNoBuildCost(bool noBuildCost)
{
	if (!HasAuthority())
	{
		Server_SetNoBuildCost(noBuildCost);
	}
	SetRule(&FPlayerRules::NoBuildCost, noBuildCost);
}

void AQPPlayerState::Server_SetNoBuildCost_Implementation(bool noBuildCost)
{
	SetNoBuildCost(noBuildCost);
}

void AQPPlayerState::OnNoBuildCostUpdated(const FString& option, const FVariant& value)
{
	if (!mIsShowingRule)
	{
		SetNoBuildCost(value.GetValueOr(false));
	}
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

void AQPPlayerState::Server_SetFlightMode_Implementation(bool flightMode)
{
	SetFlightMode(flightMode);
}

void AQPPlayerState::OnFlightModeUpdated(const FString& option, const FVariant& value)
{
	if (!mIsShowingRule)
	{
		SetFlightMode(value.GetValueOr(false));
	}
}

void AQPPlayerState::SetGodMode(bool godMode)
{
	if (!HasAuthority())
	{
		Server_SetGodMode(godMode);
	}
	SetRule(&FPlayerRules::GodMode, godMode);
}

void AQPPlayerState::Server_SetGodMode_Implementation(bool godMode)
{
	SetGodMode(godMode);
}

void AQPPlayerState::OnGodModeUpdated(const FString& option, const FVariant& value)
{
	if (!mIsShowingRule)
	{
		SetGodMode(value.GetValueOr(false));
	}
}

/** Converts the value of an option to an enum with three values. */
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

void AQPPlayerState::Server_SetKeepInventory_Implementation(EPlayerKeepInventoryMode keepInventoryMode)
{
	SetKeepInventory(keepInventoryMode);
}

void AQPPlayerState::OnKeepInventoryUpdated(const FString& option, const FVariant& value)
{
	SetKeepInventory(ToMode<EPlayerKeepInventoryMode>(value.GetValueOr(0)));
}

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

void AQPPlayerState::Server_SetTakeFromInventoryBeforeCentralStorage_Implementation(bool takeFromInventoryBeforeCentralStorage)
{
	SetTakeFromInventoryBeforeCentralStorage(takeFromInventoryBeforeCentralStorage);
}
