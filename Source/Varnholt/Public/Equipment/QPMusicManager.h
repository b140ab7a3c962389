#pragma once

#include "UObject/Object.h"
#include "UObject/SoftObjectPath.h"
#include "QPMusicManager.generated.h"

class AQPPlayerController;
class UGameInstance;

/** Selects the music of the game according to what happens to the local player. Exists as long as the game instance. */
UCLASS(Config = Game)
class VARNHOLT_API UQPMusicManager : public UObject
{
	GENERATED_BODY()
public:
	/** Creates an object of the configured class. */
	static UQPMusicManager* CreateMusicManager(UGameInstance* gameInstance);
	/** Null if the world has no game instance. */
	static UQPMusicManager* Get(const UObject* worldContext);

	/** Called when a player begins to play on this computer. */
	void OnPlayerControllerBeginPlay(AQPPlayerController* controller);
	void UpdateIncomingAttackers(int32 numAttackers);
	UFUNCTION(BlueprintPure)
	bool IsInCombat() const { return mNumAttackers > 0; }

private:
	UPROPERTY(Config)
	FSoftClassPath mMusicManagerClass;
	int32 mNumAttackers = 0;
};
