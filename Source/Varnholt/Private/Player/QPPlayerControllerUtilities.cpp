#include "Camera/CameraTypes.h"
#include "Camera/PlayerCameraManager.h"
#include "CameraAnimationCameraModifier.h"
#include "Character/QPCharacterPlayer.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

void AQPPlayerController::AddPlayerColorPreset(FText presetName, FLinearColor color)
{
	AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(GetWorld()) : nullptr;
	if (!HasAuthority())
	{
		// The server refuses texts with arguments.
		Server_AddPlayerColorPreset(presetName.IsFormatted() ? FText::FromString(presetName.ToString()) : presetName, color);
	}
	else if (gameState)
	{
		gameState->AddPlayerColorPreset(presetName, color);
	}
}

void AQPPlayerController::Server_AddPlayerColorPreset_Implementation(const FText& presetName, FLinearColor color)
{
	constexpr int32 MaxNameLength = 64;
	constexpr int32 MaxPresets = 256;
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	// The number of presets is limited, because all players receive the presets and the game saves them.
	if (gameState && gameState->GetPlayerColorPresets().Num() < MaxPresets)
	{
		const FString name = presetName.ToString();
		AddPlayerColorPreset(name.Len() > MaxNameLength ? FText::FromString(name.Left(MaxNameLength)) : presetName, color);
	}
}

void AQPPlayerController::RemovePlayerColorPresetAtIndex(int32 index)
{
	AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(GetWorld()) : nullptr;
	if (!HasAuthority())
	{
		Server_RemovePlayerColorPresetAtIndex(index);
	}
	else if (gameState)
	{
		gameState->RemovePlayerColorPresetAtIndex(index);
	}
}

void AQPPlayerController::Server_RemovePlayerColorPresetAtIndex_Implementation(int32 index)
{
	RemovePlayerColorPresetAtIndex(index);
}

namespace
{
	/** Returns true if the player may receive free items, which is a cheat. The player on the server's computer always may. */
	bool MayGetGifts(AQPPlayerController& player)
	{
		AGameModeBase* const gameMode = player.GetWorld()->GetAuthGameMode();
		const bool isAllowed = player.IsLocalController() || (gameMode && gameMode->AllowCheats(&player));
		if (!isAllowed)
		{
			UE_LOG(LogGame, Warning, TEXT("%s asks for items, but may not cheat."), *player.GetName());
		}
		return isAllowed;
	}

	UQPInventoryComponent* FindPockets(const AQPPlayerController& player)
	{
		const AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(player.GetPawn());
		return character ? character->GetInventory() : nullptr;
	}

	/** Returns at most as many stacks as the inventory has slots. */
	TArray<FInventoryStack> MakeStacks(
		const UQPInventoryComponent& pockets, TSubclassOf<UQPItemDescriptor> item, int32 numberOfStacks)
	{
		const int32 count = item ? FMath::Clamp(numberOfStacks, 0, pockets.GetSizeLinear()) : 0;
		TArray<FInventoryStack> stacks;
		for (int32 index = 0; index < count; ++index)
		{
			stacks.Add(FInventoryStack(UQPItemDescriptor::GetStackSize(item), item));
		}
		return stacks;
	}
}

bool AQPPlayerController::GiveItemSingle(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems)
{
	UQPInventoryComponent* const pockets = FindPockets(*this);
	if (!pockets || !itemDescriptor || numberOfItems <= 0)
	{
		return false;
	}
	const bool hasRoom = pockets->HasEnoughSpaceForStack(FInventoryStack(numberOfItems, itemDescriptor));
	Server_GiveItemSingle(itemDescriptor, numberOfItems);
	return hasRoom;
}

void AQPPlayerController::Server_GiveItemSingle_Implementation(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems)
{
	UQPInventoryComponent* const pockets = FindPockets(*this);
	if (pockets && itemDescriptor && numberOfItems > 0 && MayGetGifts(*this))
	{
		const int64 most = int64(pockets->GetSizeLinear()) * UQPItemDescriptor::GetStackSize(itemDescriptor);
		pockets->AddStack(FInventoryStack(int32(FMath::Min<int64>(numberOfItems, most)), itemDescriptor), true);
	}
}

bool AQPPlayerController::GiveItemStacks(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks)
{
	UQPInventoryComponent* const pockets = FindPockets(*this);
	if (!pockets || !itemDescriptor || numberOfStacks < 0)
	{
		return false;
	}
	const bool hasRoom = numberOfStacks <= pockets->GetSizeLinear() &&
						 pockets->HasEnoughSpaceForStacks(MakeStacks(*pockets, itemDescriptor, numberOfStacks));
	Server_GiveItemStacks(itemDescriptor, numberOfStacks);
	return hasRoom;
}

void AQPPlayerController::Server_GiveItemStacks_Implementation(
	TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks)
{
	UQPInventoryComponent* const pockets = FindPockets(*this);
	if (!pockets || !itemDescriptor || numberOfStacks <= 0 || !MayGetGifts(*this))
	{
		return;
	}
	for (const FInventoryStack& stack : MakeStacks(*pockets, itemDescriptor, numberOfStacks))
	{
		pockets->AddStack(stack, true);
	}
}

// Size of objects on the screen, and camera animations

namespace
{
	/** Returns the number of pixels for each radian of the view. */
	double GetPixelsPerRadian(const AQPPlayerController& player)
	{
		int32 width = 0;
		int32 height = 0;
		player.GetViewportSize(width, height);
		const float fov = player.PlayerCameraManager ? player.PlayerCameraManager->GetCameraCacheView().FOV : 0.f;
		return fov > 0.f ? FVector2D(width, height).Size() / FMath::DegreesToRadians(double(fov)) : 0.;
	}

	double GetViewDistance(const AQPPlayerController& player, const AActor& actor)
	{
		FVector eyes;
		FRotator view;
		player.GetPlayerViewPoint(eyes, view);
		return FVector::Dist(eyes, actor.GetActorLocation());
	}
}

float AQPPlayerController::GetObjectScreenRadius(const AActor* actor, float boundingRadius) const
{
	return actor ? float(FMath::Atan2(double(boundingRadius), GetViewDistance(*this, *actor)) * GetPixelsPerRadian(*this)) : 0.f;
}

float AQPPlayerController::GetScreenBasedObjectRadius(const AActor* actor, float screenRadius) const
{
	const double pixels = GetPixelsPerRadian(*this);
	return actor && pixels > 0. ? float(FMath::Tan(screenRadius / pixels) * GetViewDistance(*this, *actor)) : 0.f;
}

void AQPPlayerController::ClientPlayCameraAnimationSequence_Implementation(UCameraAnimationSequence* AnimToPlay, float Scale,
	float Rate, float BlendInTime, float BlendOutTime, bool bLoop, bool bRandomStartTime, ECameraShakePlaySpace Space,
	FRotator CustomPlaySpace)
{
	UCameraAnimationCameraModifier* const animations =
		UCameraAnimationCameraModifier::GetCameraAnimationCameraModifierFromPlayerController(this);
	if (!animations)
	{
		return;
	}
	FCameraAnimationParams params;
	params.PlayRate = Rate;
	params.Scale = Scale;
	params.EaseInDuration = BlendInTime;
	params.EaseOutDuration = BlendOutTime;
	params.bLoop = bLoop;
	params.bRandomStartTime = bRandomStartTime;
	params.PlaySpace = Space == ECameraShakePlaySpace::World         ? ECameraAnimationPlaySpace::World
					   : Space == ECameraShakePlaySpace::UserDefined ? ECameraAnimationPlaySpace::UserDefined
																	 : ECameraAnimationPlaySpace::CameraLocal;
	params.UserPlaySpaceRot = CustomPlaySpace;
	animations->PlayCameraAnimation(AnimToPlay, params);
}

void AQPPlayerController::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	Super::DisplayDebug(canvas, info, yl, yPos);
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetDrawColor(FColor::Cyan);
	if (!info.IsDisplayOn(TEXT("Respawning")))
	{
		return;
	}
	const auto nameOf = [](const UObject& object) { return object.GetClass()->GetName(); };
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	lines.DrawString(TEXT("<<<< RESPAWN DATA >>>>"));
	lines.DrawString(FString::Printf(TEXT("Respawning: %d"), mIsRespawning));
	lines.DrawString(FString::Printf(TEXT("Level Streaming Complete: %d"), IsLevelStreamingComplete()));
	lines.DrawString(FString::Printf(TEXT("Client Subsystems Valid: %d"), gameState && gameState->AreClientSubsystemsValid()));
	if (const APawn* const pawn = GetPawn())
	{
		lines.DrawString(
			FString::Printf(TEXT("Pawn Location: %s (%s)"), *pawn->GetActorLocation().ToCompactString(), *nameOf(*pawn)));
	}
	if (const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetControlledCharacter()))
	{
		lines.DrawString(FString::Printf(
			TEXT("Character Location: %s (%s)"), *character->GetActorLocation().ToCompactString(), *nameOf(*character)));
		if (character->IsDrivingVehicle())
		{
			const AQPDriveablePawn& vehicle = *character->GetDrivenVehicle();
			lines.DrawString(FString::Printf(TEXT("Vehicle Driven: %s (%s)"), *vehicle.GetName(), *nameOf(vehicle)));
		}
		if (const AActor* const parent = character->GetAttachParentActor())
		{
			lines.DrawString(FString::Printf(TEXT("Attached To: %s (%s)"), *parent->GetName(), *nameOf(*parent)));
		}
	}
	FVector place;
	FRotator rotation;
	GetStreamingSourceLocationAndRotation(place, rotation);
	lines.DrawString(FString::Printf(TEXT("Streaming Source Location: %s"), *place.ToString()));
	if (PlayerCameraManager)
	{
		lines.DrawString(FString::Printf(TEXT("Camera Location: %s (Client Authoritive: %d)"),
			*PlayerCameraManager->GetCameraCacheView().Location.ToCompactString(),
			int32(PlayerCameraManager->bUseClientSideCameraUpdates)));
	}
}
