#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "SampleServerRules.generated.h"

/** Gives known administrators their rights when they join a dedicated server. */
UCLASS()
class USampleServerRules : public UQPDedicatedServerGameModeComponentInterface
{
	GENERATED_BODY()
public:
	bool PreLogin(UPlayer* player, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
		TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data) override;
	void PostLogin(
		APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data) override;
	void NotifyInitGame(const FString& mapName, const FString& options, FString& errorMessage) override;
	TSubclassOf<AQPGameSession> OverrideGameSessionClass(TSubclassOf<AQPGameSession> sessionClass) const override;
};
