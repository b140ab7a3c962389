#pragma once

#include "GameFramework/Actor.h"
#include "Interfaces/IHttpRequest.h"
#include "Saving/QPVersionFunctionLibrary.h"
#include "QPNewsFeedActor.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewsReceived, FText, news);

/** Where the news for one kind of build are. */
USTRUCT()
struct FNewsFeedMap
{
	GENERATED_BODY()

	UPROPERTY(Config)
	EGameVersion GameVersion = EGameVersion::GV_Main;
	UPROPERTY(Config)
	FString URL;
};

/** Fetches the news when it begins to play, once, and tells whoever shows them. The text is shown as it comes. */
UCLASS(Config = Game)
class VARNHOLT_API AQPNewsFeedActor : public AActor
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	/** Also when there are none: then the text says why. */
	UPROPERTY(BlueprintAssignable)
	FOnNewsReceived mOnNewsReceived;

protected:
	/** For this build; empty when there is none. Looked up once. */
	static FString GetNewsFeedURL();
	void OnResponseReceived(FHttpRequestPtr request, FHttpResponsePtr response, bool wasSuccessful);

	UPROPERTY(BlueprintReadOnly)
	FText mNewFeedText;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mNewsFeedRequestFailedText = FText::AsCultureInvariant(TEXT("Unable to fetch News Feed."));
	UPROPERTY(Config)
	TArray<FNewsFeedMap> mNewsFeedURLs;
};
