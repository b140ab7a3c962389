#include "Map/QPAttentionPingActor.h"

#include "Components/SceneComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPPingActorRepresentation.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPCompassMaterialSettings.h"

AQPAttentionPingActor::AQPAttentionPingActor()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPAttentionPingActor::BeginPlay()
{
	Super::BeginPlay();
	ShowToPlayer();
}

void AQPAttentionPingActor::EndPlay(const EEndPlayReason::Type reason)
{
	if (!GetWorld()->bIsTearingDown)
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPAttentionPingActor::OnRep_OwningPlayerState()
{
	if (!mOwningPlayerState)
	{
		// The player who pinged has left.
		return;
	}
	SpawnAttentionPingEffects();
	if (HasActorBegunPlay())
	{
		ShowToPlayer();
	}
}

void AQPAttentionPingActor::ShowToPlayer()
{
	const AQPPlayerController* const player =
		mOwningPlayerState ? Cast<AQPPlayerController>(GetGameInstance()->GetFirstLocalPlayerController(GetWorld())) : nullptr;
	UQPGameUI* const gameUI = player && AddAsRepresentation() ? player->GetGameUI() : nullptr;
	if (gameUI)
	{
		gameUI->ShowAttentionPing(mOwningPlayerState, GetActorLocation());
	}
}

bool AQPAttentionPingActor::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	return manager && manager->CreateAndAddNewRepresentation(this, true, UQPPingActorRepresentation::StaticClass());
}

bool AQPAttentionPingActor::RemoveAsRepresentation()
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	return manager && manager->RemoveRepresentationOfActor(this);
}

UMaterialInterface* AQPAttentionPingActor::GetActorRepresentationCompassMaterial()
{
	return UQPCompassMaterialSettings::Get()->mPlayerPingCompassMaterial.LoadSynchronous();
}

FText AQPAttentionPingActor::GetActorRepresentationText()
{
	return UQPCompassMaterialSettings::Get()->mPlayerPingText;
}

FLinearColor AQPAttentionPingActor::GetActorRepresentationColor()
{
	return mOwningPlayerState ? mOwningPlayerState->GetPingColor() : FLinearColor::White;
}

void AQPAttentionPingActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPAttentionPingActor, mOwningPlayerState);
}
