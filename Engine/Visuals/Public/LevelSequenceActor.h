#pragma once

#include "GameFramework/Actor.h"
#include "LevelSequenceActor.generated.h"

class ULevelSequence;
class ULevelSequencePlayer;

/** Actor that plays a cutscene. Owns the ULevelSequencePlayer, and stores which actors are bound to the names in the cutscene. */
UCLASS()
class ENGINE_API ALevelSequenceActor : public AActor
{
	GENERATED_BODY()

public:
	explicit ALevelSequenceActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	ULevelSequencePlayer* GetSequencePlayer() const { return SequencePlayer; }
	ULevelSequence* GetSequence() const { return LevelSequenceAsset; }
	void SetSequence(ULevelSequence* sequence) { LevelSequenceAsset = sequence; }

	/** Binds actors to a name in the cutscene. Actors that were bound to this name before are no longer bound. */
	void SetBindingByTag(FName binding, const TArray<AActor*>& actors, bool allowBindingsFromAsset = false);
	/** Returns the actors that are bound to this name. Leaves out actors that were destroyed. */
	TArray<AActor*> GetBoundActors(FName binding) const;

	void Tick(float deltaSeconds) override;

private:
	UPROPERTY(Instanced)
	TObjectPtr<ULevelSequencePlayer> SequencePlayer;
	UPROPERTY()
	TObjectPtr<ULevelSequence> LevelSequenceAsset;
	TMap<FName, TArray<TWeakObjectPtr<AActor>>> Bindings;
};
