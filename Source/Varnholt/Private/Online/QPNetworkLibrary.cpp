#include "Online/QPNetworkLibrary.h"

#include "Dom/JsonObject.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/PlayerController.h"
#include "HttpModule.h"
#include "Interfaces/OnlineExternalUIInterface.h"
#include "Logging/LogMacros.h"
#include "OnlineSubsystem.h"
#include "Player/QPPlayerState.h"
#include "Policies/CondensedJsonPrintPolicy.h"
#include "Saving/QPVersionFunctionLibrary.h"
#include "Serialization/JsonSerializer.h"

bool UQPNetworkLibrary::OpenWebURL(const FString& url)
{
	const IOnlineSubsystem* const service = IOnlineSubsystem::Get();
	IOnlineExternalUI* const window = service ? service->GetExternalUIInterface() : nullptr;
	if (!window || !(url.StartsWith(TEXT("http://")) || url.StartsWith(TEXT("https://"))))
	{
		return false;
	}
	window->ShowWebURL(url, FShowWebUrlParams());
	return true;
}

static bool RefuseFeedback(const TCHAR* reason)
{
	UE_LOG(LogOnline, Warning, TEXT("%s%s"), TEXT("OSS: "), reason);
	return false;
}

/** Returns a cheat manager, which SubmitFeedback needs. Creates a temporary one for players without cheat rights. */
static UCheatManager* FindOrMakeCheatManager(APlayerController& player)
{
	if (IsValid(player.CheatManager.Get()))
	{
		return player.CheatManager;
	}
	return player.CheatClass ? NewObject<UCheatManager>(&player, player.CheatClass.Get()) : nullptr;
}

bool UQPNetworkLibrary::SubmitFeedback(FUserFeedbackFrontEndData frontEndFeedbackData, APlayerController* playerController)
{
	if (!IsValid(playerController))
	{
		return RefuseFeedback(TEXT("Invalid playercontroller when submitting feedback."));
	}
	if (!IsValid(playerController->PlayerState.Get()))
	{
		return RefuseFeedback(TEXT("Invalid Player State when submitting feedback"));
	}
	UCheatManager* const cheats = FindOrMakeCheatManager(*playerController);
	if (!cheats)
	{
		return RefuseFeedback(TEXT("Invalid CheatManager when submitting feedback"));
	}
	const FString& endpoint = GetDefault<UQPNetworkLibrary>()->mFeedbackEndpoint;
	if (endpoint.IsEmpty())
	{
		return RefuseFeedback(TEXT("No endpoint when submitting feedback"));
	}

	FVector location;
	FRotator rotation;
	playerController->GetPlayerViewPoint(location, rotation);
	FString wayThere, place;
	cheats->BugItStringCreator(location, rotation, wayThere, place);
	const AQPPlayerState* const player = playerController->GetPlayerState<AQPPlayerState>();
	const FString id = player ? player->GetUserID() : FString();

	const TSharedRef<FJsonObject> feedback = MakeShared<FJsonObject>();
	feedback->SetStringField(TEXT("gameversion"), UQPVersionFunctionLibrary::GetVersionString());
	feedback->SetStringField(TEXT("steamid"), id.IsEmpty() ? TEXT("no epic ID") : id);
	feedback->SetStringField(TEXT("worldlocationdata"), wayThere);
	feedback->SetBoolField(TEXT("is_quellmoor"), frontEndFeedbackData.isQuellmoor);
	feedback->SetStringField(TEXT("type_of_feedback"), frontEndFeedbackData.typeOfFeedback);
	feedback->SetStringField(TEXT("body"), frontEndFeedbackData.body);
	FString text;
	FJsonSerializer::Serialize(feedback, TJsonWriterFactory<TCHAR, TCondensedJsonPrintPolicy<TCHAR>>::Create(&text));

	const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
	request->SetURL(endpoint);
	request->SetHeader(TEXT("Content-Type"), TEXT("application/json"));
	request->SetVerb(TEXT("POST"));
	request->SetContentAsString(text);
	return request->ProcessRequest() || RefuseFeedback(TEXT("The request could not begin when submitting feedback"));
}
