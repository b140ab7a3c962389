// Cheats for the view of a player. All except those for the map only affect the player's own computer.

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "DrawDebugHelpers.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPDropPod.h"
#include "Interface/QPCineCameraComponent.h"
#include "Interface/QPHUD.h"
#include "Interface/QPPhotoModeManager.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Items/QPItemPickup.h"
#include "LevelSequenceActor.h"
#include "LevelSequencePlayer.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPStartingPod.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// HUD

void UQPCheatManager::Cheats()
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->ToggleCheatBoard();
	}
}

void UQPCheatManager::SelvoMode(bool enable)
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->SetSelvoMode(enable);
	}
}

bool UQPCheatManager::SelvoMode_Get() const
{
	return GetHUD() && GetHUD()->GetSelvoMode();
}

void UQPCheatManager::HiddenHUDMode(bool enable)
{
	if (AQPHUD* const hud = GetHUD())
	{
		hud->SetHiddenHUDMode(enable);
	}
}

bool UQPCheatManager::HiddenHUDMode_Get() const
{
	return GetHUD() && GetHUD()->GetHiddenHUDMode();
}

void UQPCheatManager::ToggleCameraMode()
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		body->ToggleCameraMode(true);
	}
}

void UQPCheatManager::UpdatePlayerNametags()
{
	for (AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		body->UpdatePlayerNameWidget();
	}
}

void UQPCheatManager::FastForwardIntroSequence(float SecondsToFastForward)
{
	const AQPCharacterPlayer* const body = GetBody();
	const AQPStartingPod* const pod = body ? Cast<AQPStartingPod>(body->GetIntroSequencePod()) : nullptr;
	const ALevelSequenceActor* const sequence = pod ? pod->GetLevelSequenceActor() : nullptr;
	if (sequence && FMath::IsFinite(SecondsToFastForward))
	{
		ULevelSequencePlayer* const player = sequence->GetSequencePlayer();
		const float seconds = float(player->GetCurrentTime().AsSeconds()) + SecondsToFastForward;
		player->SetPlaybackPosition(FMovieSceneSequencePlaybackParams(seconds, EUpdatePositionMethod::Jump));
	}
}

// Photos

UQPCineCameraComponent* UQPCheatManager::GetPhotoCamera() const
{
	constexpr int32 Line = 1;
	constexpr float Seconds = 5.f;
	const AQPCharacterPlayer* const body = GetBody();
	UQPCineCameraComponent* const camera = body ? body->GetCinematicCameraComponent() : nullptr;
	const bool isOn = camera && camera->IsActive();
	if (body && !isOn)
	{
		GEngine->AddOnScreenDebugMessage(Line, Seconds, FColor::Red, TEXT("Enter advanced photo mode first"));
	}
	return isOn ? camera : nullptr;
}

void UQPCheatManager::Photo_ToggleAdvancedPhotoMode()
{
	if (AQPPhotoModeManager* const photos = AQPPhotoModeManager::Get(this))
	{
		photos->ToggleAdvancedPhotoMode();
	}
}

void UQPCheatManager::Photo_PlaySequence()
{
	if (AQPPhotoModeManager* const photos = AQPPhotoModeManager::Get(this))
	{
		photos->PlaySequence();
	}
}

void UQPCheatManager::Photo_ToggleDebug()
{
	if (AQPPhotoModeManager* const photos = AQPPhotoModeManager::Get(this))
	{
		photos->Debug_ToggleDebug();
	}
}

void UQPCheatManager::Photo_FocusTrackLookedAtObject()
{
	if (UQPCineCameraComponent* const camera = GetPhotoCamera())
	{
		camera->Photo_FocusTrackLookedAtObject();
	}
}

void UQPCheatManager::Photo_ResetToDefault()
{
	if (UQPCineCameraComponent* const camera = GetPhotoCamera())
	{
		camera->Photo_ResetToDefault();
	}
}

void UQPCheatManager::Photo_SetAperture(float aperture)
{
	UQPCineCameraComponent* const camera = GetPhotoCamera();
	if (camera && FMath::IsFinite(aperture))
	{
		camera->Photo_SetAperture(aperture);
	}
}

void UQPCheatManager::Photo_SetManualFocusDistance(float manualFocusDistance)
{
	UQPCineCameraComponent* const camera = GetPhotoCamera();
	if (camera && FMath::IsFinite(manualFocusDistance))
	{
		camera->Photo_SetManualFocusDistance(manualFocusDistance);
	}
}

void UQPCheatManager::Photo_ToggleSequencer()
{
	const AQPPlayerController* const player = GetPlayer();
	if (UQPPhotoModeWidget* const photos = player ? player->GetPhotoModeWidget() : nullptr)
	{
		photos->ToggleSequencer();
	}
}

void UQPCheatManager::ShowSequenceList()
{
	if (AQPPlayerController* const player = GetPlayer())
	{
		player->CreateSequenceList();
	}
}

// Highlights in the world

void UQPCheatManager::ToggleHighlight(TSubclassOf<AActor> type)
{
	if (type && mHighlightedActorClasses.Remove(type) == 0)
	{
		mHighlightedActorClasses.Add(type);
	}
	Internal_HighlightPickupables();
}

void UQPCheatManager::HighlightPickupable(TSubclassOf<AQPItemPickup> pickupClass)
{
	ToggleHighlight(pickupClass);
}

void UQPCheatManager::HighlightCrashSites()
{
	ToggleHighlight(AQPDropPod::StaticClass());
}

void UQPCheatManager::Internal_HighlightPickupables()
{
	const UWorld* const world = GetWorld();
	for (const TSubclassOf<AActor>& type : mHighlightedActorClasses)
	{
		for (const AActor* const actor : TActorRange<AActor>(world, type))
		{
			constexpr double Height = 2000.;
			const FVector place = actor->GetActorLocation();
			const AQPDropPod* const pod = Cast<AQPDropPod>(actor);
			const bool isEmpty = pod && pod->HasBeenLooted();
			DrawDebugLine(world, place, place + FVector(0, 0, Height), isEmpty ? FColor::Red : FColor::Green);
		}
	}
	// Several cheats call this function, but it only has to run once per frame.
	FTimerManager& timers = world->GetTimerManager();
	if (!mHighlightedActorClasses.IsEmpty() && !timers.IsTimerPending(mNextHighlight))
	{
		mNextHighlight =
			timers.SetTimerForNextTick(FTimerDelegate::CreateUObject(this, &UQPCheatManager::Internal_HighlightPickupables));
	}
}

// Map

void UQPCheatManager::Server_Map_Reveal_Implementation()
{
	NetMulticast_Map_Reveal();
}

void UQPCheatManager::NetMulticast_Map_Reveal_Implementation()
{
	// This cheat has no effect: the game reveals the map only around players.
}

void UQPCheatManager::Server_Map_Hide_Implementation()
{
	NetMulticast_Map_Hide();
}

void UQPCheatManager::NetMulticast_Map_Hide_Implementation()
{
	// Does nothing: the game cannot hide the map again.
}

void UQPCheatManager::Map_RemoveMarker(int32 index)
{
	AQPMapManager* const map = AQPMapManager::Get(this);
	if (!map)
	{
		return;
	}
	TArray<FMapMarker> markers;
	map->GetMapMarkers(markers);
	if (markers.IsValidIndex(index))
	{
		map->RemoveMapMarker(markers[index]);
	}
}
