#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTutorialIntroManager.generated.h"

class AQPCharacterPlayer;

/** Leads new players through their first steps. */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	void AddPlayer(AQPCharacterPlayer* inPlayer) { mPlayers.AddUnique(inPlayer); }

private:
	UPROPERTY()
	TArray<TObjectPtr<AQPCharacterPlayer>> mPlayers;
};
