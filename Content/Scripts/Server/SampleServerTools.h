#pragma once

#include "Online/Server/HTTPSharedDataTypes.h"
#include "Online/Server/QPServerErrorResponse.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServerTools.generated.h"

class FServerTokens;

/** Handles requests of external tools, as far as their token allows. No network endpoint calls Ask yet. */
UCLASS()
class SAMPLESCRIPTS_API USampleServerTools : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	bool ShouldCreateSubsystem(UObject* outer) const override;

	/** Calls the function below that has this name. */
	FQPServerErrorResponse Ask(
		const FString& token, const FString& function, const FQPRequestPayload& request, FString& out_answer);

	/** Creates an invitation for a player, with the privilege level that the request names. */
	UFUNCTION()
	void Invite(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);
	UFUNCTION()
	void QueryServerState(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);

private:
	FServerTokens& GetTokens() const;
};
