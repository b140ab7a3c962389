#include "Settings/QPGameRulesSubsystem.h"

#include "Creatures/QPCreatureSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameRulesRemoteCallObject.h"
#include "TimerManager.h"

struct AQPGameRulesSubsystem::FSwitch
{
	using Rules = AQPGameRulesSubsystem;

	const TCHAR* Option;
	/** Name in the debug overlay. */
	const TCHAR* Name;
	bool Rules::*IsOn;
	void (Rules::*Set)(bool);
	/** Used instead of Set by rules that only unlock something and cannot be switched off again. */
	void (Rules::*Unlock)() = nullptr;

	static const FSwitch All[];
};

const AQPGameRulesSubsystem::FSwitch AQPGameRulesSubsystem::FSwitch::All[] = {
	{TEXT("QP.GameRules.GiveAllTiers"), TEXT("Give All Tiers"), &Rules::mUnlockAllMilestoneSchematics, nullptr,
		&Rules::UnlockAllMileStoneSchematics},
	{TEXT("QP.GameRules.UnlockAllResourceSinkSchematics"), TEXT("Give All Shop Unlocks"),
		&Rules::mUnlockAllResourceSinkSchematics, nullptr, &Rules::UnlockAllResourceSinkSchematics},
	{TEXT("QP.GameRules.UnlockAllResearchSchematics"), TEXT("Give All MAM Research"), &Rules::mUnlockAllResearchSchematics,
		nullptr, &Rules::UnlockAllResearchSchematics},
	{TEXT("QP.GameRules.UnlockInstantAltRecipes"), TEXT("Unlock Alternative Recipes Instantly"), &Rules::mUnlockInstantAltRecipes,
		&Rules::UnlockInstantAltRecipes},
	{TEXT("QP.GameRules.NoUnlockCost"), TEXT("No Unlock Cost"), &Rules::mNoUnlockCost, &Rules::SetNoUnlockCost},
	{TEXT("QP.GameRules.DisableArachnidCreatures"), TEXT("Disable Arachnid Creatures"), &Rules::mDisableArachnidCreatures,
		&Rules::SetArachnidCreaturesDisabled},
};

// Options that are not in FSwitch::All, because they are no switches, or because another subsystem stores the rule

static const TCHAR* const StartingTierOption = TEXT("QP.GameRules.StartingTier");
static const TCHAR* const NoPowerOption = TEXT("QP.GameRules.NoPower");
static const TCHAR* const GamePhaseOption = TEXT("QP.GameRules.SetGamePhase");

AQPGameRulesSubsystem* AQPGameRulesSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetGameRulesSubsystem() : nullptr;
}

AQPGameRulesSubsystem* AQPGameRulesSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetGameRulesSubsystem() : nullptr;
}

void AQPGameRulesSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGameRulesSubsystem, mHasInitialized);
	DOREPLIFETIME(AQPGameRulesSubsystem, mUnlockInstantAltRecipes);
	DOREPLIFETIME(AQPGameRulesSubsystem, mUnlockAllMilestoneSchematics);
	DOREPLIFETIME(AQPGameRulesSubsystem, mUnlockAllResourceSinkSchematics);
	DOREPLIFETIME(AQPGameRulesSubsystem, mUnlockAllResearchSchematics);
	DOREPLIFETIME(AQPGameRulesSubsystem, mDisableArachnidCreatures);
	DOREPLIFETIME(AQPGameRulesSubsystem, mNoUnlockCost);
	DOREPLIFETIME(AQPGameRulesSubsystem, mNumAnswers);
}

// Initialization

void AQPGameRulesSubsystem::BeginPlay()
{
	Super::BeginPlay();
	SetupGameRules();
}

bool AQPGameRulesSubsystem::AreServicesReady() const
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	return HasAuthority() ? !schematics || schematics->HasActorBegunPlay() : state && state->AreClientSubsystemsValid();
}

void AQPGameRulesSubsystem::SetupGameRules()
{
	if (!AreServicesReady())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPGameRulesSubsystem::SetupGameRules);
		return;
	}
	if (HasAuthority())
	{
		InitializeGameRules();
		UnlockPreviouslyUnlockedContent();
		SetArachnidCreaturesDisabled(mDisableArachnidCreatures);
	}
	PushGameRulesToAdvancedGameSettings();
	SetupBindings();
}

void AQPGameRulesSubsystem::InitializeGameRules()
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	const UQPAdvancedGameSettings* const chosen = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (mHasInitialized || !chosen || (state && !state->IsCreativeModeEnabled()))
	{
		mHasInitialized = true;
		return;
	}
	const auto read = [chosen](const TCHAR* option, auto otherwise)
	{ return chosen->GetOptionValue(option).GetValueOr(otherwise); };
	for (const FSwitch& rule : FSwitch::All)
	{
		this->*rule.IsOn = read(rule.Option, this->*rule.IsOn);
	}
	mStartingTier = read(StartingTierOption, mStartingTier);
	const int32 phase = read(GamePhaseOption, 0);
	const bool noPower = read(NoPowerOption, false);
	// The host's choices were read from the options. From now on, changes of the rules are written to the options.
	mHasInitialized = true;

	AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (schematics && mStartingTier > 0)
	{
		schematics->UnlockSchematicsUpToTier(mStartingTier);
		mUnlockAllMilestoneSchematics |= mStartingTier > schematics->GetHighestAvailableTechTier();
	}
	SetGamePhase(phase);
	if (noPower)
	{
		SetNoPower(true);
	}
}

void AQPGameRulesSubsystem::UnlockPreviouslyUnlockedContent()
{
	if (mUnlockAllMilestoneSchematics)
	{
		UnlockAllMileStoneSchematics();
	}
	if (mUnlockAllResearchSchematics)
	{
		UnlockAllResearchSchematics();
	}
	if (mUnlockAllResourceSinkSchematics)
	{
		UnlockAllResourceSinkSchematics();
	}
	if (mUnlockInstantAltRecipes)
	{
		UnlockInstantAltRecipes(true);
	}
}

// Changing rules

template <typename... ParamTypes, typename... ValueTypes>
bool AQPGameRulesSubsystem::AskServer(void (UQPGameRulesRemoteCallObject::*call)(ParamTypes...), ValueTypes... values) const
{
	auto* const server = HasAuthority() ? nullptr : UQPRemoteCallObject::FindLocal<UQPGameRulesRemoteCallObject>(GetWorld());
	if (server)
	{
		(server->*call)(values...);
	}
	return !HasAuthority();
}

void AQPGameRulesSubsystem::SetArachnidCreaturesDisabled(bool disabled)
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_SetArachnidCreaturesDisabled, disabled))
	{
		return;
	}
	mDisableArachnidCreatures = disabled;
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->SetArachnidCreaturesDisabled(disabled, ECreatureReplaceAction::DESTROY);
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::SetGamePhase(int32 phase)
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_SetGamePhase, phase))
	{
		return;
	}
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->SetGamePhaseFromGamePhaseIndex(phase);
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::SetNoPower(bool noPower)
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_SetNoPower, noPower))
	{
		return;
	}
	if (AQPGameState* const state = AQPGameState::Find(GetWorld()))
	{
		state->SetCheatNoPower(noPower);
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::SetNoUnlockCost(bool noUnlockCost)
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_SetNoUnlockCost, noUnlockCost))
	{
		return;
	}
	mNoUnlockCost = noUnlockCost;
	TellOfRules();
}

void AQPGameRulesSubsystem::UnlockAllMileStoneSchematics()
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_UnlockAllMileStoneSchematics))
	{
		return;
	}
	mUnlockAllMilestoneSchematics = true;
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->UnlockAllSchematicsOfType(ESchematicType::EST_Milestone);
	}
	if (AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this))
	{
		intro->SkipOnboarding();
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::UnlockAllResearchSchematics()
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_UnlockAllResearchSchematics))
	{
		return;
	}
	mUnlockAllResearchSchematics = true;
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->UnlockAllResearchTrees();
	}
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->UnlockAllSchematicsOfType(ESchematicType::EST_MAM);
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::UnlockAllResourceSinkSchematics()
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_UnlockAllResourceSinkSchematics))
	{
		return;
	}
	mUnlockAllResourceSinkSchematics = true;
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->UnlockAllSchematicsOfType(ESchematicType::EST_ResourceSink, true);
	}
	TellOfRules();
}

void AQPGameRulesSubsystem::UnlockInstantAltRecipes(bool unlock)
{
	if (AskServer(&UQPGameRulesRemoteCallObject::Server_UnlockInstantAltRecipes, unlock))
	{
		return;
	}
	mUnlockInstantAltRecipes = unlock;
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (schematics && unlock)
	{
		schematics->UnlockAllSchematicsOfType(ESchematicType::EST_Alternate, true);
	}
	TellOfRules();
}

// Synchronization with UQPAdvancedGameSettings

void AQPGameRulesSubsystem::TellOfRules()
{
	++mNumAnswers;
	PushGameRulesToAdvancedGameSettings();
}

void AQPGameRulesSubsystem::OnRep_GameRules()
{
	PushGameRulesToAdvancedGameSettings();
}

void AQPGameRulesSubsystem::PushGameRuleToAdvancedGameSettings(const TCHAR* option, const FVariant& value)
{
	UQPAdvancedGameSettings* const options = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	// Does not set an unchanged value, because this would discard a choice that the player has not applied yet.
	if (options && mHasInitialized && options->GetOptionValue(option) != value)
	{
		const TGuardValue guard(mIsShowingRules, true);
		options->ForceSetOptionValue(option, value, this);
	}
}

void AQPGameRulesSubsystem::PushGameRulesToAdvancedGameSettings()
{
	for (const FSwitch& rule : FSwitch::All)
	{
		PushGameRuleToAdvancedGameSettings(rule.Option, FVariant(this->*rule.IsOn));
	}
	if (const AQPGameState* const state = AQPGameState::Find(GetWorld()))
	{
		PushGameRuleToAdvancedGameSettings(NoPowerOption, FVariant(state->GetCheatNoPower()));
	}
	if (const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		PushGameRuleToAdvancedGameSettings(
			GamePhaseOption, FVariant(phases->GetGamePhaseIndexFromGamePhase(phases->GetCurrentGamePhase())));
	}
}

void AQPGameRulesSubsystem::SetupBindings()
{
	UQPAdvancedGameSettings* const options = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (!options)
	{
		return;
	}
	const auto bind = [&](const TCHAR* option, auto change)
	{
		options->SubscribeToOptionUpdate(option, FOnOptionUpdated::CreateWeakLambda(this,
													 [this, change](const FString&, const FVariant& value)
													 {
														 if (!mIsShowingRules)
														 {
															 change(value);
														 }
													 }));
	};
	for (const FSwitch& rule : FSwitch::All)
	{
		bind(rule.Option, [this, &rule](const FVariant& value) { OnSwitchChosen(rule, value.GetValueOr(false)); });
	}
	bind(NoPowerOption, [this](const FVariant& value) { SetNoPower(value.GetValueOr(false)); });
	bind(GamePhaseOption, [this](const FVariant& value) { SetGamePhase(value.GetValueOr(0)); });
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->mOnCurrentGamePhaseUpdated.AddUniqueDynamic(this, &AQPGameRulesSubsystem::OnGamePhaseUpdated);
	}
}

void AQPGameRulesSubsystem::OnSwitchChosen(const FSwitch& rule, bool isOn)
{
	if (rule.Set)
	{
		(this->*rule.Set)(isOn);
	}
	else if (isOn)
	{
		(this->*rule.Unlock)();
	}
	else
	{
		// The rule cannot be switched off, because unlocked content stays unlocked. Shows the option as switched on again.
		PushGameRulesToAdvancedGameSettings();
	}
}

void AQPGameRulesSubsystem::OnGamePhaseUpdated(UQPGamePhase*)
{
	PushGameRulesToAdvancedGameSettings();
}

void AQPGameRulesSubsystem::GetDebugOverlayData(TArray<FString>& out_data) const
{
	const auto add = [&out_data](const TCHAR* rule, bool isSet)
	{ out_data.Add(FString::Printf(TEXT("\t%s: %s"), rule, isSet ? TEXT("True") : TEXT("False"))); };
	out_data.Add(FString::Printf(TEXT("Game Rules (%s)"), mHasInitialized ? TEXT("Initialized") : TEXT("Not Initialized")));
	for (const FSwitch& rule : FSwitch::All)
	{
		add(rule.Name, this->*rule.IsOn);
	}
	if (const AQPGameState* const state = AQPGameState::Find(GetWorld()))
	{
		add(TEXT("No Power"), state->GetCheatNoPower());
	}
}
