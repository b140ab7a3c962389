#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPPlayerStartTradingPost.h"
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

/** One where the body fits; else one near which it does. */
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

AActor* AQPGameMode::ChoosePlayerStart_Implementation(AController* Player)
{
	const FString wanted = PlayerStartOverride.GetValueOnGameThread();
	TMap<FName, TArray<APlayerStart*>> starts;
	for (TActorIterator<APlayerStart> it(GetWorld()); it; ++it)
	{
		// Whoever tries a level out says where.
		if (it->IsA<APlayerStartPIE>() || (!wanted.IsEmpty() && wanted == it->GetName()))
		{
			return *it;
		}
		if (it->PlayerStartTag.IsNone())
		{
			UE_LOG(LogGame, Warning, TEXT("Player start '%s' has no tag."), *it->GetName());
		}
		starts.FindOrAdd(it->PlayerStartTag).Add(*it);
	}

	FName area = mStartingPointTagName;
	if (!mDebugStartingPointTagName.IsNone() && starts.Contains(mDebugStartingPointTagName))
	{
		area = mDebugStartingPointTagName;
	}
	else if (starts.Contains(AQPPlayerStartTradingPost::STATIC_PLAYER_START_TAG))
	{
		area = AQPPlayerStartTradingPost::STATIC_PLAYER_START_TAG;
	}
	else if (area.IsNone() && !starts.IsEmpty())
	{
		TArray<FName> areas;
		starts.GenerateKeyArray(areas);
		area = areas[FMath::RandHelper(areas.Num())];
	}

	const TSubclassOf<APawn> bodyClass = GetDefaultPawnClassForController(Player);
	check(bodyClass);
	APlayerStart* const chosen = PickFreeStart(starts.FindRef(area), bodyClass.GetDefaultObject());
	if (!chosen)
	{
		UE_LOG(LogGame, Warning,
			TEXT("No Player Start was found OR player starts are in invalid locations(eg. player could be overlapping something "
				 "if placed "
				 "there).This can also be caused by bad positioning of player starts within The Hub."));
	}
	else if (chosen->IsA<AQPPlayerStartTradingPost>() && mStartingPointTagName.IsNone())
	{
		// The post stands somewhere in an area: that is the one in which this game began.
		double nearest = TNumericLimits<double>::Max();
		for (const auto& [tag, places] : starts)
		{
			for (const APlayerStart* const place : places)
			{
				const double distance = FVector::Dist(place->GetActorLocation(), chosen->GetActorLocation());
				if (!tag.IsNone() && !place->IsA<AQPPlayerStartTradingPost>() && distance < nearest)
				{
					nearest = distance;
					mStartingPointTagName = tag;
				}
			}
		}
	}
	return chosen;
}
