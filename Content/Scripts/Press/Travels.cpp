#include "Travels.h"

#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Misc/CoreGlobals.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "Player/QPPlayerController.h"
#include "Pressed.h"
#include "Saving/QPSaveSession.h"

/** Returns true if the game loads another world or connects to another host. */
static bool IsLeaving(const UWorld& world)
{
	const FWorldContext* const context = GEngine->GetWorldContextFromWorld(&world);
	const UNetlaceSubsystem* const online = UGameInstance::GetSubsystem<UNetlaceSubsystem>(world.GetGameInstance());
	// A session waits while it asks the player a question. The next command may be the answer.
	const UQPBaseUI* const screen = GetScreen();
	const bool isAsking = screen && screen->GetPopup();
	return !world.NextURL.IsEmpty() || (context && (!context->TravelURL.IsEmpty() || context->PendingNetGame)) ||
		   (online && online->GetNetlaceState()->GetPendingSessionMigrationSequence() && !isAsking);
}

/** Returns true in the main menu, and in a game as soon as the player controls a character. */
static bool CanAct(const UWorld& world)
{
	const AQPPlayerController* const player = Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(&world));
	const UQPBaseUI* const screen = GetScreen();
	return screen && (!screen->IsA<UQPGameUI>() || (player && player->GetPawn() && !player->IsRespawning()));
}

void FTravels::Expect()
{
	constexpr float UntilServerAnswers = 10.f;
	SecondsExpected = UntilServerAnswers;
}

FTravels::EState FTravels::Update(float realSeconds)
{
	// Players who wait for a character, for example because they are dead, can still use menus.
	constexpr float LongestArrival = 10.f;
	if (!GWorld || IsRunningDedicatedServer())
	{
		return EState::None;
	}
	if (World != GWorld)
	{
		World = GWorld;
		ArrivalTime = SecondsExpected = 0.f;
		HasBegun = false;
	}
	if (IsLeaving(*GWorld))
	{
		HasBegun = true;
		return EState::UnderWay;
	}
	if (Exchange(HasBegun, false))
	{
		SecondsExpected = 0.f;
		return EState::Failed;
	}
	if (ArrivalTime >= 0.f)
	{
		ArrivalTime = CanAct(*GWorld) || ArrivalTime > LongestArrival ? -1.f : ArrivalTime + realSeconds;
		return ArrivalTime < 0.f ? EState::None : EState::UnderWay;
	}
	if (SecondsExpected > 0.f)
	{
		const UQPBaseUI* const screen = GetScreen();
		if (screen && screen->GetPopup())
		{
			// The popup says why the travel did not begin.
			SecondsExpected = 0.f;
			return EState::Failed;
		}
		// The game is saved before it restarts, which may take a while.
		const UQPSaveSession* const saves = UQPSaveSession::Get(GWorld);
		SecondsExpected -= saves && saves->IsSaving() ? 0.f : realSeconds;
		return SecondsExpected > 0.f ? EState::UnderWay : EState::Failed;
	}
	return EState::None;
}
