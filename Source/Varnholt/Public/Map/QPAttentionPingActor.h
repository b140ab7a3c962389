#pragma once

#include "GameFramework/Actor.h"
#include "QPAttentionPingActor.generated.h"

class AQPPlayerState;

/** A place that a player shows to the others. */
UCLASS()
class VARNHOLT_API AQPAttentionPingActor : public AActor
{
	GENERATED_BODY()
public:
	AQPAttentionPingActor();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** On every machine, once it is known who pings. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void SpawnAttentionPingEffects();

	UPROPERTY(BlueprintReadOnly, ReplicatedUsing = OnRep_OwningPlayerState)
	TObjectPtr<AQPPlayerState> mOwningPlayerState;

private:
	UFUNCTION()
	void OnRep_OwningPlayerState() { SpawnAttentionPingEffects(); }
};
