#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPPlayerStartTradingPost.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerStartPIE.h"
#include "HAL/IConsoleManager.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<FString> PlayerStartOverride(TEXT("QPGameMode.PlayerStartOverride"), FString(),
	TEXT("Name of the player start to use when spawning the player. This completely trumps the spawn location selection, but "
		 "still "
		 "respects PIE camera spawn. Useful for testing spawn location specific bugs."),
	ECVF_Cheat);

const FName AQPPlayerStartTradingPost::STATIC_PLAYER_START_TAG(TEXT("TRADING_POST"));

AQPPlayerStartTradingPost::AQPPlayerStartTradingPost()
{
	GetCapsuleComponent()->SetMobility(EComponentMobility::Movable);
	PlayerStartTag = STATIC_PLAYER_START_TAG;
}

static APlayerStart* PickRandom(const TArray<APlayerStart*>& starts)
{
	return starts.IsEmpty() ? nullptr : starts[FMath::RandHelper(starts.Num())];
}

/** Returns a random start where the character fits. If there is none, returns a start near which the character fits. */
static APlayerStart* PickFreeStart(const TArray<APlayerStart*>& starts, const APawn* body)
{
	TArray<APlayerStart*> free;
	TArray<APlayerStart*> occupied;
	for (APlayerStart* const start : starts)
	{
		UWorld* const world = start->GetWorld();
		FVector location = start->GetActorLocation();
		if (!world->EncroachingBlockingGeometry(body, location, start->GetActorRotation()))
		{
			free.Add(start);
		}
		else if (world->FindTeleportSpot(body, location, start->GetActorRotation()))
		{
			occupied.Add(start);
		}
	}
	return PickRandom(free.IsEmpty() ? occupied : free);
}

/** Returns the area of the nearest player start. Ignores player starts without an area. */
static FName FindArea(const AActor& place)
{
	FName area;
	double nearest = TNumericLimits<double>::Max();
	for (TActorIterator<APlayerStart> it(place.GetWorld()); it; ++it)
	{
		const double distance = place.GetDistanceTo(*it);
		const bool isInArea =
			!it->PlayerStartTag.IsNone() && !it->IsA<APlayerStartPIE>() && !it->IsA<AQPPlayerStartTradingPost>();
		if (isInArea && distance < nearest)
		{
			nearest = distance;
			area = it->PlayerStartTag;
		}
	}
	return area;
}

/**
 * Returns the player start that the editor or PlayerStartOverride requests. Otherwise, returns null and groups all player starts by area.
 */
static APlayerStart* FindWantedStart(UWorld* world, TMap<FName, TArray<APlayerStart*>>& outStarts)
{
	const FString wanted = PlayerStartOverride.GetValueOnGameThread();
	for (TActorIterator<APlayerStart> it(world); it; ++it)
	{
		if (it->IsA<APlayerStartPIE>() || (!wanted.IsEmpty() && wanted == it->GetName()))
		{
			return *it;
		}
		if (it->PlayerStartTag.IsNone())
		{
			UE_LOG(LogGame, Warning, TEXT("Player start '%s' has no tag."), *it->GetName());
		}
		outStarts.FindOrAdd(it->PlayerStartTag).Add(*it);
	}
	return nullptr;
}

FName AQPGameMode::ChooseArea(const TMap<FName, TArray<APlayerStart*>>& starts) const
{
	if (!mDebugStartingPointTagName.IsNone() && starts.Contains(mDebugStartingPointTagName))
	{
		return mDebugStartingPointTagName;
	}
	if (starts.Contains(AQPPlayerStartTradingPost::STATIC_PLAYER_START_TAG))
	{
		return AQPPlayerStartTradingPost::STATIC_PLAYER_START_TAG;
	}
	if (!mStartingPointTagName.IsNone() || starts.IsEmpty())
	{
		return mStartingPointTagName;
	}
	TArray<FName> areas;
	starts.GenerateKeyArray(areas);
	return areas[FMath::RandHelper(areas.Num())];
}

AActor* AQPGameMode::ChoosePlayerStart_Implementation(AController* Player)
{
	TMap<FName, TArray<APlayerStart*>> starts;
	APlayerStart* chosen = FindWantedStart(GetWorld(), starts);
	if (!chosen)
	{
		const TSubclassOf<APawn> bodyClass = GetDefaultPawnClassForController(Player);
		check(bodyClass);
		chosen = PickFreeStart(starts.FindRef(ChooseArea(starts)), bodyClass.GetDefaultObject());
	}
	if (!chosen)
	{
		UE_LOG(LogGame, Warning,
			TEXT("No Player Start was found OR player starts are in invalid locations(eg. player could be overlapping something "
				 "if placed "
				 "there).This can also be caused by bad positioning of player starts within The Hub."));
	}
	else if (chosen->IsA<AQPPlayerStartTradingPost>() && mStartingPointTagName.IsNone())
	{
		// Stores the area around the trading post as the game's starting area.
		mStartingPointTagName = FindArea(*chosen);
	}
	return chosen;
}

// Player characters

bool AQPGameMode::IsValidPawnToReclaim(const APawn* pawn)
{
	const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pawn);
	return IsValid(body) && body->IsAliveAndWell() && !body->IsPossessed();
}

bool AQPGameMode::GetDefaultPlayerCapsuleSize(UWorld* world, float& out_radius, float& out_halfHeight)
{
	const AGameStateBase* const gameState = world ? world->GetGameState() : nullptr;
	const AGameModeBase* const gameMode = world && world->GetAuthGameMode() ? world->GetAuthGameMode()
										  : gameState                       ? gameState->GetDefaultGameMode()
																			: nullptr;
	const ACharacter* const body =
		gameMode && gameMode->DefaultPawnClass ? Cast<ACharacter>(gameMode->DefaultPawnClass.GetDefaultObject()) : nullptr;
	if (!body)
	{
		return false;
	}
	body->GetCapsuleComponent()->GetScaledCapsuleSize(out_radius, out_halfHeight);
	return true;
}
