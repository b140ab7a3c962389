#include "Cheats/QPDebugOverlayWidget.h"

#include "CommonUserSubsystem.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameEngine.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/Pawn.h"
#include "Items/QPItemDescriptor.h"
#include "Map/QPMapArea.h"
#include "Misc/App.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Saving/QPVersionFunctionLibrary.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "Settings/QPGameUserSettings.h"
#include "TimerManager.h"

void UQPDebugOverlayWidget::NativeConstruct()
{
	Super::NativeConstruct();
	if (const UWorld* const world = GetWorld())
	{
		world->GetTimerManager().SetTimer(mUpdateTimer, this, &UQPDebugOverlayWidget::UpdateDebugOverlay, 1.f, true);
	}
}

void UQPDebugOverlayWidget::NativeDestruct()
{
	if (const UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(mUpdateTimer);
	}
	Super::NativeDestruct();
}

void UQPDebugOverlayWidget::SetDebugOverlayType(EDebugOverlayType type)
{
	mType = type;
	UpdateDebugOverlay();
}

void UQPDebugOverlayWidget::UpdateDebugOverlay()
{
	TArray<FString> lines;
	switch (mType)
	{
	case EDebugOverlayType::DOT_Default:
		GetDefaultOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_Story:
		GetStoryOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_Options:
		GetOptionsOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_Statistics:
		GetStatisticsOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_ShoppingList:
		GetShoppingListOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_AdvancedGameSettings:
		GetAdvancedGameSettingsOverlayData(lines);
		break;
	case EDebugOverlayType::DOT_OnlineInfo:
		GetOnlineInfoOverlayData(lines);
		break;
	default:
		lines.Add(TEXT("Unsupported debug overlay type"));
		break;
	}
	UpdateDebugOverlayData(lines);
}

// Default page of the debug overlay

namespace
{
	const TCHAR* ToText(bool value)
	{
		return value ? TEXT("True") : TEXT("False");
	}

	void AddBuild(TArray<FString>& lines, const UGameInstance* game)
	{
		const UQPGameInstance* const instance = Cast<UQPGameInstance>(game);
		lines.Add(UQPVersionFunctionLibrary::GetVersionString());
		lines.Add(FString::Printf(TEXT("Game Version: %s"),
			*StaticEnum<EGameVersion>()->GetNameStringByValue(int64(UQPVersionFunctionLibrary::GetGameVersion()))));
		lines.Add(FString::Printf(TEXT("Is Public Build: %s"), ToText(UQPVersionFunctionLibrary::IsPublicBuild())));
		lines.Add(FString::Printf(TEXT("Is Using Mods: %s"), ToText(instance && instance->IsModLoaderLoaded())));
		lines.Add(FString::Printf(TEXT("Graphics API: %s"), *FApp::GetGraphicsRHI()));
		if (const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
		{
			lines.Add(FString::Printf(TEXT("Config Graphics Api: %s"),
				*StaticEnum<EGraphicsAPI>()->GetNameStringByValue(int64(settings->GetCurrentConfigGraphicsAPI()))));
		}
		lines.Add(FString());
	}

	void AddSession(TArray<FString>& lines, const AQPGameState& state)
	{
		const auto toTime = [](double seconds) { return UQPBlueprintFunctionLibrary::SecondsToTimeString(float(seconds)); };
		lines.Add(FString::Printf(TEXT("Total Play Time: %s"), *toTime(state.GetTotalPlayDuration())));
		lines.Add(FString::Printf(TEXT("Session Play Time: %s"), *toTime(state.GetServerWorldTimeSeconds())));
		lines.Add(FString::Printf(TEXT("Session Name: %s"), *state.GetSessionName()));
		lines.Add(FString::Printf(TEXT("Is Creative Mode Enabled: %s"), ToText(state.IsCreativeModeEnabled())));
	}

	void AddNetSpeed(TArray<FString>& lines, const APlayerController& player)
	{
		if (!player.HasAuthority())
		{
			lines.Add(FString::Printf(TEXT("Current Net Speed: %d"), player.GetLocalPlayer()->CurrentNetSpeed));
			return;
		}
		int32 index = 0;
		for (const APlayerController* const other : TActorRange<APlayerController>(player.GetWorld()))
		{
			const UNetConnection* const line = other->IsLocalController() ? nullptr : other->GetNetConnection();
			if (line)
			{
				lines.Add(FString::Printf(TEXT("Client %d Current Net Speed: %d"), index, line->CurrentNetSpeed));
			}
			++index;
		}
	}

	void AddPlace(TArray<FString>& lines, const AQPPlayerController& player)
	{
		FVector eyes;
		FRotator look;
		player.GetActorEyesViewPoint(eyes, look);
		lines.Add(FString());
		lines.Add(FString::Printf(TEXT("Player Location: X=%3.0f Y=%3.0f Z=%3.0f"), eyes.X, eyes.Y, eyes.Z));
		lines.Add(FString::Printf(TEXT("Player Rotation: P=%.0f Y=%.0f R=%.0f"), look.Pitch, look.Yaw, look.Roll));
		if (const APawn* const body = player.GetPawn())
		{
			constexpr double toKilometresPerHour = 0.036;
			lines.Add(FString::Printf(TEXT("Player Velocity: %.0f km/h"), body->GetVelocity().Size() * toKilometresPerHour));
		}
		lines.Add(FString());
		if (const TSubclassOf<UQPMapArea> area = player.GetCurrentMapArea())
		{
			lines.Add(FString::Printf(TEXT("Area: %s"), *UQPMapArea::GetAreaDisplayName(area).ToString()));
		}
	}

	void AddRules(TArray<FString>& lines, const AQPPlayerState& player)
	{
		const FPlayerRules& rules = player.GetPlayerRules();
		lines.Add(FString::Printf(TEXT("Creature Hostility Mode: %s"),
			*StaticEnum<EPlayerHostilityMode>()->GetNameStringByValue(int64(player.GetCreatureHostility()))));
		lines.Add(
			FString::Printf(TEXT("Player Rules (%s)"), rules.HasInitialized ? TEXT("Initialized") : TEXT("Not Initialized")));
		lines.Add(FString::Printf(TEXT("\tNo Build Cost: %s"), ToText(rules.NoBuildCost)));
		lines.Add(FString::Printf(TEXT("\tFlight Mode: %s"), ToText(rules.FlightMode)));
		lines.Add(FString::Printf(TEXT("\tGod Mode: %s"), ToText(rules.GodMode)));
	}

	void AddProgress(TArray<FString>& lines, const UWorld* world)
	{
		if (const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(world))
		{
			const UQPOnboardingStep* const step = intro->GetCurrentOnboardingStep();
			lines.Add(FString::Printf(TEXT("Hub is Built: %s"), ToText(intro->HasTradingpostBeenBuilt())));
			lines.Add(FString::Printf(TEXT("Tutorial is Complete: %s"), ToText(intro->GetIsTutorialCompleted())));
			lines.Add(
				FString::Printf(TEXT("Current onboarding step: %s (%f)"), *GetNameSafe(step), step ? step->mPriority : -1.f));
		}
		const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(world);
		if (const UQPGamePhase* const phase = phases ? phases->GetCurrentGamePhase() : nullptr)
		{
			lines.Add(FString::Printf(TEXT("Current Phase: %s"), *phase->mDisplayName.ToString()));
			lines.Add(FString::Printf(TEXT("Last Tier of Current Phase: %d"), phase->mLastTierOfPhase));
		}
		if (const AQPTimeOfDaySubsystem* const clock = AQPTimeOfDaySubsystem::Get(world))
		{
			lines.Add(FString::Printf(TEXT("Time of Day: %02d:%02d"), clock->GetHours(), clock->GetMinutes()));
		}
	}
}

void UQPDebugOverlayWidget::GetDefaultOverlayData(TArray<FString>& out_debugOverlayData) const
{
	TArray<FString>& lines = out_debugOverlayData;
	const APlayerController* const player = GetOwningPlayer();
	AddBuild(lines, GetGameInstance());
	if (player)
	{
		lines.Add(FString::Printf(TEXT("Playing as %s"), player->HasAuthority() ? TEXT("Server") : TEXT("Client")));
	}
	if (const AQPGameState* const state = AQPGameState::Find(GetWorld()))
	{
		AddSession(lines, *state);
	}
	if (player && player->GetLocalPlayer())
	{
		AddNetSpeed(lines, *player);
	}
	if (const AQPPlayerController* const own = Cast<AQPPlayerController>(player))
	{
		AddPlace(lines, *own);
		if (const AQPPlayerState* const state = own->GetPlayerState<AQPPlayerState>())
		{
			AddRules(lines, *state);
		}
	}
	if (const AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(GetWorld()))
	{
		rules->GetDebugOverlayData(lines);
	}
	AddProgress(lines, GetWorld());
	lines.Add(FString::Printf(TEXT("Is using legacy conveyor renderer: %s"),
		UQPGameEngine::IsUsingLegacyConveyorRenderer() ? TEXT("Yes") : TEXT("No")));
}

// Pages other than the default page

void UQPDebugOverlayWidget::GetStoryOverlayData(TArray<FString>& out_debugOverlayData) const
{
	if (const AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		story->GetStoryDebugData(out_debugOverlayData);
	}
	else
	{
		out_debugOverlayData.Add(TEXT("Story subsystem is not avaialable"));
	}
}

void UQPDebugOverlayWidget::GetOptionsOverlayData(TArray<FString>& out_debugOverlayData) const
{
	if (const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->GetOptionsDebugData(out_debugOverlayData);
	}
	else
	{
		out_debugOverlayData.Add(TEXT("Game user settings is not available"));
	}
}

void UQPDebugOverlayWidget::GetStatisticsOverlayData(TArray<FString>& out_debugOverlayData) const
{
	if (const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld()))
	{
		statistics->GetStatisticsDebugData(out_debugOverlayData);
	}
	else
	{
		out_debugOverlayData.Add(TEXT("Statistics subsystem is not avaialable"));
	}
}

void UQPDebugOverlayWidget::GetShoppingListOverlayData(TArray<FString>& out_debugOverlayData) const
{
	const UQPShoppingListComponent* const list = UQPShoppingListComponent::GetShoppingListComponent(GetOwningPlayer());
	if (!list)
	{
		out_debugOverlayData.Add(TEXT("NoPlayerState"));
		return;
	}
	const auto add = [&](const FText& name, int32 amount)
	{ out_debugOverlayData.Add(FString::Printf(TEXT("%s - %d"), *name.ToString(), amount)); };
	TArray<UQPShoppingListObject*> objects;
	list->GetShoppingListObjects(objects);
	out_debugOverlayData.Add(TEXT("SHOPPING LIST OBJECTS"));
	for (const UQPShoppingListObject* const object : objects)
	{
		add(object->GetShoppingListName(), object->GetAmount());
	}
	out_debugOverlayData.Add(TEXT("COST"));
	for (const FItemAmount& cost : list->GetShoppingListCost())
	{
		add(UQPItemDescriptor::GetItemName(cost.ItemClass), cost.Amount);
	}
}

void UQPDebugOverlayWidget::GetAdvancedGameSettingsOverlayData(TArray<FString>& out_debugOverlayData) const
{
	const UWorld* const world = GetWorld();
	if (const UQPAdvancedGameSettings* const rules = world ? world->GetSubsystem<UQPAdvancedGameSettings>() : nullptr)
	{
		rules->GetDebugData(out_debugOverlayData);
	}
}

void UQPDebugOverlayWidget::GetOnlineInfoOverlayData(TArray<FString>& out_debugOverlayData) const
{
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(GetGameInstance());
	if (!users || !users->GetFirstUserInfo())
	{
		out_debugOverlayData.Add(TEXT("No online integration"));
	}
}
