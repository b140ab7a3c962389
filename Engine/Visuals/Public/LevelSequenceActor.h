#pragma once

#include "GameFramework/Actor.h"
#include "LevelSequenceActor.generated.h"

class ULevelSequence;
class ULevelSequencePlayer;

/** A sequence in the world: who plays which part, and the player that moves it along. */
UCLASS()
class ENGINE_API ALevelSequenceActor : public AActor
{
	GENERATED_BODY()

public:
	explicit ALevelSequenceActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	ULevelSequencePlayer* GetSequencePlayer() const { return SequencePlayer; }
	ULevelSequence* GetSequence() const { return LevelSequenceAsset; }
	/** Before it plays, too. */
	void SetSequence(ULevelSequence* sequence) { LevelSequenceAsset = sequence; }

	/** In place of whoever had the part. */
	void SetBindingByTag(FName binding, const TArray<AActor*>& actors, bool allowBindingsFromAsset = false);
	/** Those that are still there. */
	TArray<AActor*> GetBoundActors(FName binding) const;

	void Tick(float deltaSeconds) override;

private:
	UPROPERTY(Instanced)
	TObjectPtr<ULevelSequencePlayer> SequencePlayer;
	UPROPERTY()
	TObjectPtr<ULevelSequence> LevelSequenceAsset;
	TMap<FName, TArray<TWeakObjectPtr<AActor>>> Bindings;
};
