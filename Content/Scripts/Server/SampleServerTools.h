#pragma once

#include "Online/Server/HTTPSharedDataTypes.h"
#include "Online/Server/QPServerErrorResponse.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SampleServerTools.generated.h"

class FServerTokens;

/** Answers tools, each as far as its token allows. Nothing listens for them yet: Ask waits for a door of its own. */
UCLASS()
class SAMPLESCRIPTS_API USampleServerTools : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	bool ShouldCreateSubsystem(UObject* outer) const override;

	/** Calls one of the functions below by its name. */
	FQPServerErrorResponse Ask(
		const FString& token, const FString& function, const FQPRequestPayload& request, FString& out_answer);

	/** For whoever shall join, with that right. */
	UFUNCTION()
	void Invite(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);
	UFUNCTION()
	void QueryServerState(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response);

private:
	FServerTokens& GetTokens() const;
};
