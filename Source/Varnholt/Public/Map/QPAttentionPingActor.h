#pragma once

#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPAttentionPingActor.generated.h"

class AQPPlayerState;

/** A place that a player shows to the others. Each machine marks it on its own compass for as long as it lives. */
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

	/** On every machine, once it is known who pings. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void SpawnAttentionPingEffects();

	UPROPERTY(BlueprintReadOnly, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;

private:
	UFUNCTION()
	void OnRep_OwningPlayerState();
	/** It does nothing before it is known who pings, and nothing twice. */
	void ShowToPlayer();
};
