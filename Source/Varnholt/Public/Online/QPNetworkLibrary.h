#pragma once

#include "Containers/String.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPNetworkLibrary.generated.h"

class APlayerController;

/** What a player has written in the feedback form. */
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
	/** In the player's own browser. Web addresses only. */
	UFUNCTION(BlueprintCallable)
	static bool OpenWebURL(const FString& url);
	/** With the version, the player's id, and a console line that leads to where the player looks. True once it is under way. */
	UFUNCTION(BlueprintCallable)
	static bool SubmitFeedback(FUserFeedbackFrontEndData frontEndFeedbackData, APlayerController* playerController);

private:
	/** Takes feedback as JSON; empty = nobody wants any. */
	UPROPERTY(Config)
	FString mFeedbackEndpoint;
};
