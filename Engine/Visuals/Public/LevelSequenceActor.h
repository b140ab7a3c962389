#pragma once

#include "GameFramework/Actor.h"
#include "LevelSequenceActor.generated.h"

class ULevelSequence;
class ULevelSequencePlayer;

/** A sequence in the world, with its player and the actors bound to it. */
UCLASS()
class ENGINE_API ALevelSequenceActor : public AActor
{
	GENERATED_BODY()

public:
	explicit ALevelSequenceActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	ULevelSequencePlayer* GetSequencePlayer() const { return SequencePlayer; }
	ULevelSequence* GetSequence() const { return LevelSequenceAsset; }
	/** Can also be called before the sequence plays. */
	void SetSequence(ULevelSequence* sequence) { LevelSequenceAsset = sequence; }

	/** Binds actors to a name. Replaces the actors that were bound before. */
	void SetBindingByTag(FName binding, const TArray<AActor*>& actors, bool allowBindingsFromAsset = false);
	/** Returns the bound actors that still exist. */
	TArray<AActor*> GetBoundActors(FName binding) const;

	void Tick(float deltaSeconds) override;

private:
	UPROPERTY(Instanced)
	TObjectPtr<ULevelSequencePlayer> SequencePlayer;
	UPROPERTY()
	TObjectPtr<ULevelSequence> LevelSequenceAsset;
	TMap<FName, TArray<TWeakObjectPtr<AActor>>> Bindings;
};
