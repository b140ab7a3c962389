#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPLocalPlayer.h"
#include "Map/QPMapArea.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Vehicles/QPDriveablePawn.h"

// Online status that friends see. StatusText is the complete text. DisplayToken is the key of a text that the online platform stores.

namespace
{
	FString TellTimeOfDay(const AQPTimeOfDaySubsystem* clock)
	{
		if (!clock)
		{
			return TEXT("Awesome");
		}
		const float hours = clock->GetTimeOfDayHours();
		if (hours < 6.05f || hours > 19.2f)
		{
			return TEXT("Nighttime");
		}
		return hours < 8.9f ? TEXT("Morning time") : hours < 15.55f ? TEXT("Daytime") : TEXT("Evening time");
	}

	/** Returns true for one in 25 calls, at random. The player's friends then see an unusual status instead of the normal one. */
	bool IsWorthMentioning()
	{
		constexpr float OneInTwentyFive = 0.04f;
		return FMath::FRand() < OneInTwentyFive;
	}
}

bool AQPPlayerController::GetPresenceState(FPlayerPresenceState& out_state) const
{
	constexpr double High = 30000;
	constexpr float SecondsOfStunts = 5.f;
	constexpr float SecondsUntilRest = 120.f;
	constexpr float BaseRange = 6500.f;
	constexpr float Hurt = 0.9f;

	out_state.Attributes.Reset();
	const auto tell = [&out_state](const TCHAR* token, const FString& sentence)
	{
		out_state.DisplayToken = token;
		out_state.StatusText = sentence;
		return true;
	};
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	const UQPGamePhase* const phase = phases ? phases->GetCurrentGamePhase() : nullptr;
	int32 tier = phase ? phase->mLastTierOfPhase : 0;
	FString time = TellTimeOfDay(AQPTimeOfDaySubsystem::Get(GetWorld()));
	const FString timeKey = time.Replace(TEXT(" "), TEXT(""));
	const FString place = mCurrentMapArea ? UQPMapArea::GetAreaDisplayName(mCurrentMapArea).ToString() : TEXT("somewhere");
	out_state.Attributes.Add({TEXT("Location"), place});

	const AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(this);
	if (tutorial && !tutorial->GetIsTutorialCompleted())
	{
		if (!tutorial->HasTradingpostBeenBuilt())
		{
			return tell(TEXT("#IntroPlace"),
				FString::Printf(TEXT("Just landed on the alien planet. Estabilising base of operations in %s"), *place));
		}
		tier = 0;
	}
	out_state.Attributes.Add({TEXT("Tier"), FString::FromInt(tier)});

	const AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	const UQPHealthComponent* const health = character ? character->GetHealthComponent() : nullptr;
	if (health && character->IsInRadioActiveZone() && health->GetCurrentHealth() < Hurt * health->GetMaxHealth() &&
		IsWorthMentioning())
	{
		return tell(TEXT("#RadiationPlace"),
			FString::Printf(TEXT("Tier %d: Enjoying a healthy dose of radiation poisoning in %s"), tier, *place));
	}

	const bool isDriving = GetPawn<AQPDriveablePawn>() != nullptr;
	const bool isResting = mIdleTime > SecondsUntilRest;
	FVector eyes;
	FRotator view;
	GetPlayerViewPoint(eyes, view);
	const bool isHigh = eyes.Z > High;
	const AQPProximitySubsystem* const proximity = AQPProximitySubsystem::GetProximitySubsystem(this);
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	const bool isStunt = isHigh && isDriving && mIdleTime < SecondsOfStunts;
	const bool isAtBase = !isStunt && proximity && buildings &&
						  proximity->IsNearBase(eyes, BaseRange, buildings->GetNumFactoriesNeededForCloseCheck(), false);
	if (isResting && !isStunt)
	{
		return isAtBase ? tell(TEXT("#RestBase"), FString::Printf(TEXT("Tier %d: Resting in %s base"), tier, *place))
						: tell(TEXT("#RestWild"), FString::Printf(TEXT("Tier %d: Taking a rest in %s"), tier, *place));
	}
	out_state.Attributes.Add({TEXT("DayTime"), timeKey});
	if (isStunt)
	{
		return tell(
			TEXT("#HighAltitudeDriving"), FString::Printf(TEXT("Tier %d: %s high alititude stunt driving!"), tier, *time));
	}
	if (isAtBase && tier == 0)
	{
		return tell(TEXT("#TutorialPlace"), FString::Printf(TEXT("Tier %d: %s onboarding in %s."), tier, *time, *place));
	}
	if (isDriving)
	{
		time.ReplaceInline(TEXT(" time"), TEXT(""));
		return isAtBase
				   ? tell(TEXT("#BasicDrivingBase"), FString::Printf(TEXT("Tier %d: %s drive in %s base"), tier, *time, *place))
				   : tell(TEXT("#BasicDrivingExplore"), FString::Printf(TEXT("Tier %d: %s drive in %s"), tier, *time, *place));
	}
	if (isHigh)
	{
		time = time.ToLower();
		return isAtBase ? tell(TEXT("#HighBaseBuild"),
							  FString::Printf(TEXT("Tier %d: High altitude %s base building in %s."), tier, *time, *place))
						: tell(TEXT("#HighExploration"),
							  FString::Printf(TEXT("Tier %d: High altitude %s exploration in %s."), tier, *time, *place));
	}
	return isAtBase
			   ? tell(TEXT("#BasicBaseBuild"), FString::Printf(TEXT("Tier %d: %s base building in %s."), tier, *time, *place))
			   : tell(TEXT("#BasicExploration"), FString::Printf(TEXT("Tier %d: %s exploration in %s."), tier, *time, *place));
}
