#include "Environment/QPNewsFeedActor.h"

#include "HttpModule.h"
#include "Interfaces/IHttpResponse.h"

FString AQPNewsFeedActor::GetNewsFeedURL()
{
	static const FString address = []
	{
		const FNewsFeedMap* const entry = GetDefault<AQPNewsFeedActor>()->mNewsFeedURLs.FindByPredicate(
			[](const FNewsFeedMap& candidate) { return candidate.GameVersion == UQPVersionFunctionLibrary::GetGameVersion(); });
		return entry ? entry->URL : FString();
	}();
	return address;
}

void AQPNewsFeedActor::BeginPlay()
{
	Super::BeginPlay();
	const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
	request->OnProcessRequestComplete().BindUObject(this, &AQPNewsFeedActor::OnResponseReceived);
	request->SetURL(GetNewsFeedURL());
	request->SetVerb(TEXT("GET"));
	request->ProcessRequest();
}

void AQPNewsFeedActor::OnResponseReceived(FHttpRequestPtr, FHttpResponsePtr response, bool wasSuccessful)
{
	if (!wasSuccessful || !response)
	{
		mOnNewsReceived.Broadcast(mNewsFeedRequestFailedText);
		return;
	}
	const int32 code = response->GetResponseCode();
	mNewFeedText = FText::AsCultureInvariant(code >= 200 && code <= 206
												 ? response->GetContentAsString()
												 : FString::Printf(TEXT("Request failed with status code: %i"), code));
	mOnNewsReceived.Broadcast(mNewFeedText);
}
