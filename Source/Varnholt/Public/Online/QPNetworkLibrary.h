#pragma once

#include "Containers/String.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPNetworkLibrary.generated.h"

class APlayerController;

/** Input of a player in the feedback form. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUserFeedbackFrontEndData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool isQuellmoor = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString typeOfFeedback;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString body;
};

UCLASS(Config = Game)
class VARNHOLT_API UQPNetworkLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Opens the address in the player's browser. Returns false if it does not begin with "http://" or "https://". */
	UFUNCTION(BlueprintCallable)
	static bool OpenWebURL(const FString& url);
	/** Also sends the game version, the player's id and the player's viewpoint. Returns true if the request has started. */
	UFUNCTION(BlueprintCallable)
	static bool SubmitFeedback(FUserFeedbackFrontEndData frontEndFeedbackData, APlayerController* playerController);

private:
	/** URL that receives feedback as JSON. If empty, feedback is not sent. */
	UPROPERTY(Config)
	FString mFeedbackEndpoint;
};
