#pragma once

#include "BareLine.h"
#include "BenchGame.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

/** Simulated clients without a world of their own. Each has a pawn on the server. */
class FBarePlayers
{
public:
	FBarePlayers(FBenchGame& game, int32 atMost) : Game(game), Driver(*game.Bench.Server->GetNetDriver())
	{
		Driver.MaxJoiningFromAddress = atMost;
	}

	/** Returns the player's pawn, placed at `place`. Null if the server does not accept the player. */
	APawn* Join(const FVector& place)
	{
		const int32 number = Lines.Num();
		Lines.Add(MakeUnique<FBareLine>(number));
		for (int32 frames = 0; frames < 1000; ++frames)
		{
			Game.Frame();
			Step();
			const UNetConnection* const last =
				Driver.ClientConnections.IsValidIndex(number) ? Driver.ClientConnections[number].Get() : nullptr;
			APawn* const pawn = last && last->PlayerController ? last->PlayerController->GetPawn() : nullptr;
			if (pawn)
			{
				pawn->SetActorLocation(place);
				return pawn;
			}
		}
		return nullptr;
	}

	/** Has to be called after each frame of the server. */
	void Step()
	{
		for (const TUniquePtr<FBareLine>& line : Lines)
		{
			line->Step();
		}
	}

private:
	FBenchGame& Game;
	UNetDriver& Driver;
	TArray<TUniquePtr<FBareLine>> Lines;
};
