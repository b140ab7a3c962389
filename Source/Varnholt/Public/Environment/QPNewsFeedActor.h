#pragma once

#include "GameFramework/Actor.h"
#include "Interfaces/IHttpRequest.h"
#include "Saving/QPVersionFunctionLibrary.h"
#include "QPNewsFeedActor.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewsReceived, FText, news);

/** Address of the news for one game version. */
USTRUCT()
struct FNewsFeedMap
{
	GENERATED_BODY()

	UPROPERTY(Config)
	EGameVersion GameVersion = EGameVersion::GV_Main;
	UPROPERTY(Config)
	FString URL;
};

/** Fetches the news in BeginPlay(), and passes their text to the UI. */
UCLASS(Config = Game)
class VARNHOLT_API AQPNewsFeedActor : public AActor
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	/** If the news could not be fetched, passes an error message instead. */
	UPROPERTY(BlueprintAssignable)
	FOnNewsReceived mOnNewsReceived;

protected:
	/** Address for this game version; empty if there is none. Cached after the first call. */
	static FString GetNewsFeedURL();
	void OnResponseReceived(FHttpRequestPtr request, FHttpResponsePtr response, bool wasSuccessful);

	UPROPERTY(BlueprintReadOnly)
	FText mNewFeedText;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mNewsFeedRequestFailedText = FText::AsCultureInvariant(TEXT("Unable to fetch News Feed."));
	UPROPERTY(Config)
	TArray<FNewsFeedMap> mNewsFeedURLs;
};
