#include "SampleServerTools.h"

#include "Engine/World.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "JsonObjectConverter.h"
#include "Online/Server/DedicatedServerUtilities.h"
#include "Online/Server/HTTPUtilities.h"
#include "Online/Server/QPRequestManagerRegistry.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "SampleServer.h"

static constexpr uint64 Allow(std::initializer_list<EPrivilegeLevel> levels)
{
	uint64 allowed = 0;
	for (const EPrivilegeLevel level : levels)
	{
		allowed |= 1ull << uint8(level);
	}
	return allowed;
}

static const FQPRequestIORegistrar Functions(
	[](TArray<FQPRequestHandlerFunctionDefinition>& handlers, TArray<FQPRequestEmitterFunctionDefinition>&)
	{
		constexpr uint64 admins =
			Allow({EPrivilegeLevel::Administrator, EPrivilegeLevel::InitialAdmin, EPrivilegeLevel::APIToken});
		const UClass* const tools = USampleServerTools::StaticClass();
		handlers.Add({tools->FindFunctionByName(TEXT("Invite")), TEXT("Invite"),
			TEXT("Creates an invitation with the requested privilege level."), admins, 100});
		handlers.Add({tools->FindFunctionByName(TEXT("QueryServerState")), TEXT("QueryServerState"),
			TEXT("Returns the state of the current game."), admins | Allow({EPrivilegeLevel::Client}), 0});
	});

bool USampleServerTools::ShouldCreateSubsystem(UObject* outer) const
{
	return CastChecked<UGameInstance>(outer)->IsDedicatedServerInstance();
}

FServerTokens& USampleServerTools::GetTokens() const
{
	return GetGameInstance()->GetSubsystem<USampleServer>()->GetTokens();
}

FQPServerErrorResponse USampleServerTools::Ask(
	const FString& token, const FString& name, const FQPRequestPayload& request, FString& out_answer)
{
	FString error;
	const EPrivilegeLevel level = GetTokens().CheckToken(token, error);
	if (level == EPrivilegeLevel::None)
	{
		return FQPServerErrorResponse::Error(TEXT("invalid_token"), error, EHttpServerResponseCodes::Denied);
	}
	UFunction* const function = FindFunction(FName(*name));
	FQPRequestHandlerFunctionDefinition definition;
	if (!function || !FQPRequestManagerRegistry::Get().FindHandlerDefinitionForFunction(function, definition))
	{
		return FQPServerErrorResponse::Error(
			TEXT("unknown_function"), TEXT("The server does not have this function"), EHttpServerResponseCodes::NotFound);
	}
	if (!definition.IsAllowedFor(level))
	{
		return FQPServerErrorResponse::Error(TEXT("insufficient_scope"), TEXT("This token does not give access to this function"),
			EHttpServerResponseCodes::Forbidden);
	}
	if (uint64(request.GetContentLength()) > definition.MaxPayloadSize)
	{
		return FQPServerErrorResponse::Error(
			TEXT("too_long"), TEXT("The request is too long"), EHttpServerResponseCodes::BadRequest);
	}
	struct
	{
		FString Request;
		FString Answer;
		FQPServerErrorResponse Response;
	} parameters{request.GetPayloadAsString()};
	ProcessEvent(function, &parameters);
	out_answer = parameters.Answer;
	return parameters.Response;
}

void USampleServerTools::Invite(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response)
{
	const int64 level = StaticEnum<EPrivilegeLevel>()->GetValueByNameString(request);
	if (level != int64(EPrivilegeLevel::Client) && level != int64(EPrivilegeLevel::Administrator))
	{
		out_response =
			HTTPUtilities::CreateMissingParametersResponse({}, {{TEXT("privilegeLevel"), TEXT("Client or Administrator")}}, {});
		return;
	}
	FJsonObjectConverter::UStructToJsonObjectString(GetTokens().Invite(EPrivilegeLevel(level)), out_answer);
}

void USampleServerTools::QueryServerState(const FString&, FString& out_answer, FQPServerErrorResponse& out_response)
{
	const UWorld* const world = GetGameInstance()->GetWorld();
	const AQPGameState* const game = world ? world->GetGameState<AQPGameState>() : nullptr;
	if (!game)
	{
		out_response = FQPServerErrorResponse::Error(
			TEXT("no_game"), TEXT("The server has not started a game yet"), EHttpServerResponseCodes::ServiceUnavail);
		return;
	}
	FServerGameState state;
	state.ActiveSessionName = game->GetSessionName();
	state.NumConnectedPlayers = game->GetNumPlayers();
	state.PlayerLimit = world->GetAuthGameMode()->GameSession->MaxPlayers;
	state.TechTier = game->GetSchematicManager()->GetHighestAvailableTechTier();
	state.ActiveSchematic = game->GetSchematicManager()->GetActiveSchematic();
	state.GamePhase = game->GetGamePhaseManager()->GetCurrentGamePhase();
	state.IsGameRunning = true;
	state.TotalGameDuration = game->GetTotalPlayDuration();
	state.IsGamePaused = world->IsPaused();
	state.AverageTickRate = world->GetDeltaSeconds() > 0.f ? 1.f / world->GetDeltaSeconds() : 0.f;
	FJsonObjectConverter::UStructToJsonObjectString(state, out_answer);
}
