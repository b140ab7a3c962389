#pragma once

#include "Framework/QPDedicatedServerInterface.h"
#include "SampleServerRules.generated.h"

class USampleServer;

/** Who comes in, and what they may do. */
UCLASS()
class USampleServerRules : public UQPDedicatedServerGameModeComponentInterface
{
	GENERATED_BODY()
public:
	bool PreLogin(UPlayer* player, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
		TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data) override;
	void PostLogin(
		APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data) override;
	TSubclassOf<AQPGameSession> OverrideGameSessionClass(TSubclassOf<AQPGameSession> sessionClass) const override;

private:
	USampleServer& GetServer() const;
};
