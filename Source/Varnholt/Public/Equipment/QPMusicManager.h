#pragma once

#include "UObject/Object.h"
#include "UObject/SoftObjectPath.h"
#include "QPMusicManager.generated.h"

class AQPPlayerController;
class UGameInstance;

/** The music of the whole game, which knows what happens to the player at this machine. Made with the game instance, and lives as long. */
UCLASS(Config = Game)
class VARNHOLT_API UQPMusicManager : public UObject
{
	GENERATED_BODY()
public:
	/** Of the class that the configuration names. */
	static UQPMusicManager* CreateMusicManager(UGameInstance* gameInstance);
	/** Null without a game. */
	static UQPMusicManager* Get(const UObject* worldContext);

	/** Somebody begins to play here. */
	void OnPlayerControllerBeginPlay(AQPPlayerController* controller);
	/** How many creatures are after the player. */
	void UpdateIncomingAttackers(int32 numAttackers);
	UFUNCTION(BlueprintPure)
	bool IsInCombat() const { return mNumAttackers > 0; }

private:
	UPROPERTY(Config)
	FSoftClassPath mMusicManagerClass;
	int32 mNumAttackers = 0;
};
