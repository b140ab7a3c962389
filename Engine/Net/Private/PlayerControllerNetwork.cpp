#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"

UNetConnection* APlayerController::GetNetConnection() const
{
	return NetConnection;
}

void APlayerController::OnNetCleanup(UNetConnection*)
{
	// Clears the player first, so that code that runs during the controller's destruction finds no player.
	Player = nullptr;
	NetConnection = nullptr;
	if (!DestroyNetworkActorHandled())
	{
		Destroy(true);
	}
}

void APlayerController::SetNetSpeed(int32 speed)
{
	if (Player)
	{
		Player->CurrentNetSpeed = speed;
	}
}

void APlayerController::NotifyLoadedWorld(FName, bool) {}

/** True while code on this computer calls ClientTravel, and not the server. */
static bool bIsOwnTravel = false;

void APlayerController::ClientTravel(const FString& url, ETravelType travelType, bool seamless)
{
	const TGuardValue<bool> guard(bIsOwnTravel, true);
	ClientTravelInternal(url, travelType, seamless);
}

void APlayerController::ClientTravelInternal_Implementation(const FString& URL, ETravelType TravelType, bool bSeamless)
{
	const FWorldContext* const context = GEngine->GetWorldContextFromWorld(GetWorld());
	const bool isOfServer = IsNetMode(NM_Client) && !bIsOwnTravel;
	const UPendingNetGame* const pending = context ? context->PendingNetGame.Get() : nullptr;
	if (isOfServer && pending && pending->URL.GetHostPortString() == context->LastURL.GetHostPortString())
	{
		// The client is already joining this server again. Otherwise, a malicious server could let it open a new connection in each frame.
		return;
	}
	PreClientTravel(URL, TravelType, bSeamless);
	if (!context)
	{
		return;
	}
	FURL next(&context->LastURL, *URL, TravelType);
	if (isOfServer || (TravelType != TRAVEL_Absolute && next.IsLocalInternal()))
	{
		// A URL with only a map name means a map on the same server. A malicious server could otherwise replace the player's own saves, let
		// others join them, or send the player to any other server.
		next.Protocol = context->LastURL.Protocol;
		next.Host = context->LastURL.Host;
		next.Port = context->LastURL.Port;
	}
	GEngine->SetClientTravel(GetWorld(), *next.ToString(), TRAVEL_Absolute);
}

void APlayerController::ClientReturnToMainMenuWithTextReason_Implementation(const FText& ReturnReason)
{
	// The reason is empty if the player has chosen to leave. No failure is reported then.
	if (!ReturnReason.IsEmpty())
	{
		GEngine->BroadcastNetworkFailure(GetWorld(), GetNetDriver(), ENetworkFailure::FailureReceived, ReturnReason.ToString());
	}
	GEngine->ReturnToDefaultMap(GetWorld());
}

bool APlayerController::IsNetRelevantFor(const AActor* realViewer, const AActor*, const FVector&) const
{
	return this == realViewer;
}
