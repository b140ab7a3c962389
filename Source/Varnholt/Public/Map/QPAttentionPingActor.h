#pragma once

#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPAttentionPingActor.generated.h"

class AQPPlayerState;

/**
 * A location to which a player draws the attention of the other players. Each computer shows an icon on its own compass while the actor
 * exists.
 */
UCLASS()
class VARNHOLT_API AQPAttentionPingActor : public AActor, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPAttentionPingActor();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool AddAsRepresentation() override;
	bool RemoveAsRepresentation() override;
	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override;
	FText GetActorRepresentationText() override;
	FLinearColor GetActorRepresentationColor() override;
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	ECompassViewDistance GetActorCompassViewDistance() override { return ECompassViewDistance::CVD_Always; }

	/** Called on the server and on all clients, as soon as the player who pings is known. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void SpawnAttentionPingEffects();

	UPROPERTY(BlueprintReadOnly, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;

private:
	UFUNCTION()
	void OnRep_OwningPlayerState();
	/** Does nothing if the ping is already shown, or its sender is not known yet. */
	void ShowToPlayer();
};
