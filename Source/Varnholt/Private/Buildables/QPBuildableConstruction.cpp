#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "BuildGun/QPBuildGun.h"
#include "DJSONObject.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/QPHologram.h"
#include "Metrovane.h"
#include "Misc/CoreGlobals.h"
#include "Player/QPPlayerState.h"

/** Increments the counter and returns it. Skips 0, because an ID of 0 means that there is no ID. */
static uint16 TakeNextNumber(uint16& counter)
{
	counter = counter == TNumericLimits<uint16>::Max() ? 1 : counter + 1;
	return counter;
}

FNetConstructionID AQPBuildableSubsystem::GetNewNetConstructionID()
{
	FNetConstructionID id;
	const APlayerController* const controller = GetWorld()->GetFirstPlayerController();
	if (const AQPPlayerState* const player = controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr)
	{
		id.NetPlayerID = int8(player->GetSlotNum());
	}
	if (HasAuthority() && GetNetMode() != NM_Client)
	{
		id.Server_ID = TakeNextNumber(mNetConstructionIDCounter.Server_ID);
	}
	else
	{
		id.Client_ID = TakeNextNumber(mNetConstructionIDCounter.Client_ID);
	}
	return id;
}

void AQPBuildableSubsystem::GetNewNetConstructionID(FNetConstructionID& id)
{
	check(GetNetMode() != NM_Client);
	id.Server_ID = TakeNextNumber(mNetConstructionIDCounter.Server_ID);
}

AQPBuildable* AQPBuildableSubsystem::BeginSpawnBuildable(TSubclassOf<AQPBuildable> inClass, const FTransform& inTransform)
{
	check(inClass);
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPBuildable* const buildable = CastChecked<AQPBuildable>(GetWorld()->SpawnActor(inClass, &inTransform, parameters));
	BuildableConstructedGlobalDelegate.Broadcast(buildable);

	UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld());
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr)
	{
		const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
		event->AddStringField(TEXT("structure_id"), inClass->GetName());
		event->AddIntegerField(TEXT("in_game_time"), gameState ? gameState->GetTotalPlayDuration() : -1);
		telemetry->SubmitJSONObject(TEXT("structure_placed"), event);
		event->MarkAsGarbage();
	}
	return buildable;
}

AQPBuildEffectActor* AQPBuildableSubsystem::RequestBuildEffectActor(const UObject* worldContext,
	TSubclassOf<AQPBuildEffectActor> type, const FTransform& transform, AActor* instigator, bool forceSolo)
{
	AQPBuildableSubsystem* const subsystem = Get(worldContext);
	if (!type && subsystem)
	{
		type = subsystem->mDefaultBuildEffect.LoadSynchronous();
	}
	if (!subsystem || !type)
	{
		return nullptr;
	}
	const TObjectPtr<AQPBuildEffectActor>* const last = forceSolo ? nullptr : subsystem->mBuildEffectActorMap.Find(type);
	if (last && IsValid(last->Get()) && (*last)->GetSpawnedFrame() == GFrameCounter)
	{
		return *last;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = instigator;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPBuildEffectActor* const effect =
		Cast<AQPBuildEffectActor>(subsystem->GetWorld()->SpawnActor(type, &transform, parameters));
	if (!forceSolo)
	{
		subsystem->mBuildEffectActorMap.Add(type, effect);
	}
	return effect;
}

// Previews that stay visible on the client until the server has constructed the building

void AQPBuildableSubsystem::SpawnPendingConstructionHologram(
	const FNetConstructionID& netConstructionID, AQPHologram* templateHologram, AQPBuildGun* buildGun)
{
	if (buildGun->HasAuthority() || !templateHologram->ShouldSetupPendingConstructionHologram())
	{
		return;
	}
	AQPHologram* const pending = AQPHologram::SpawnHologramFromRecipe(
		templateHologram->GetRecipe(), buildGun, buildGun->GetHitResult().Location, buildGun->GetInstigator());
	pending->SetActorLocationAndRotation(templateHologram->GetActorLocation(), templateHologram->GetActorRotation());
	pending->SetActorHiddenInGame(false);
	pending->SetLocalPendingConstructionID(netConstructionID);
	AddPendingConstructionHologram(netConstructionID, pending);
	pending->SetupPendingConstructionHologram(templateHologram);
}

void AQPBuildableSubsystem::AddPendingConstructionHologram(const FNetConstructionID& netConstructionID, AQPHologram* hologram)
{
	check(netConstructionID.Client_ID > 0);
	check(hologram);
	check(!mPendingConstructionHolograms.Contains(netConstructionID.Client_ID));
	mPendingConstructionHolograms.Add(netConstructionID.Client_ID, hologram);
}

void AQPBuildableSubsystem::RemovePendingConstructionHologramForLightweight(uint16 clientID)
{
	TObjectPtr<AQPHologram> pending;
	if (mPendingConstructionHolograms.RemoveAndCopyValue(clientID, pending) && IsValid(pending.Get()))
	{
		pending->SetActorHiddenInGame(true);
		pending->Destroy();
	}
}
