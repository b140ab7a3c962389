#include "SampleServer.h"

#include "CommonSessionSubsystem.h"
#include "Containers/StringConv.h"
#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "HAL/FileManager.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformProcess.h"
#include "JsonObjectConverter.h"
#include "Kismet/GameplayStatics.h"
#include "Logging/LogMacros.h"
#include "Misc/Base64.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Misc/HexNumber.h"
#include "Misc/OutputDevice.h"
#include "Misc/Paths.h"
#include "Net/EncryptionKeyResponse.h"
#include "Online/Server/HTTPUtilities.h"
#include "Online/Server/QPRequestManagerRegistry.h"
#include "Player/Belongings.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "SessionMigrationSequence.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPUserSetting.h"
#include "TimerManager.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

DEFINE_LOG_CATEGORY_STATIC(LogServer, Log, All);

static const TCHAR* const ForTools = TEXT("tool:");
static const TCHAR* const ForPlayers = TEXT("player:");

bool USampleServer::ShouldCreateSubsystem(UObject* outer) const
{
	return CastChecked<UGameInstance>(outer)->IsDedicatedServerInstance();
}

void USampleServer::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	LoadKey();
}

UQPDedicatedServerGameModeComponentInterface* USampleServer::CreateGameModeComponent(AQPGameMode* gameMode)
{
	return NewObject<USampleServerRules>(gameMode);
}

USessionMigrationSequence* USampleServer::CreateSessionAndTravelToMap(const FCommonSessionCreationSettings& settings)
{
	return Cast<USessionMigrationSequence>(
		GetGameInstance()->GetSubsystem<UCommonSessionSubsystem>()->CreateSessionCreationSequence(settings));
}

// What it keeps for its next start lies beside the saves, for its owner alone.

static FString GetPathOf(const TCHAR* fileName)
{
	return FPlatformProcess::UserSettingsDir() / GInternalProjectName / TEXT("Saved") / fileName;
}

static bool WriteSecret(const TArray<uint8>& bytes, const FString& path)
{
	// A crash or a full disk leaves what was there before.
	const FString unfinished = path + TEXT(".new");
	return FFileHelper::SaveArrayToFile(bytes, *unfinished, FILEWRITE_OwnerOnly) &&
		   IFileManager::Get().Move(*path, *unfinished, true);
}

// The key by which the server knows its own tokens.

static FString GetKeyPath()
{
	return GetPathOf(TEXT("ServerKey.bin"));
}

/** False for a damaged one. */
static bool ReadKey(const TArray<uint8>& bytes, FOSSLKey& out_key, FDateTime& out_lastRevocation)
{
	FMemoryReader reader(bytes);
	FOSSLKey publicHalf;
	int64 lastRevocation = 0;
	OSSLDataWrapperSerializers::SerializePrivateKey(reader, out_key);
	OSSLDataWrapperSerializers::SerializePublicKey(reader, publicHalf);
	reader << lastRevocation;
	if (reader.IsError() || !out_key || !publicHalf || EVP_PKEY_eq(out_key.Get<EVP_PKEY>(), publicHalf.Get<EVP_PKEY>()) != 1)
	{
		return false;
	}
	out_lastRevocation = FDateTime(lastRevocation);
	return true;
}

void USampleServer::LoadKey()
{
	const FString path = GetKeyPath();
	// Older ones lie with the program, whose folder people pass on.
	const FString oldPath = FPaths::ProjectSavedDir() / TEXT("ServerKey.bin");
	TArray<uint8> bytes;
	if (!IFileManager::Get().FileExists(*path) && FFileHelper::LoadFileToArray(bytes, *oldPath) && WriteSecret(bytes, path))
	{
		IFileManager::Get().Delete(*oldPath);
	}
	if (!bytes.IsEmpty() || FFileHelper::LoadFileToArray(bytes, *path))
	{
		if (ReadKey(bytes, Key, LastRevocation))
		{
			return;
		}
		UE_LOG(LogServer, Warning, TEXT("%s is damaged. The server takes a new key: tokens of the old one are void"), *path);
	}
	Key = FOSSLKey(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"));
	SaveKey();
}

void USampleServer::SaveKey() const
{
	const FString path = GetKeyPath();
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	FOSSLKey key = Key;
	int64 lastRevocation = LastRevocation.GetTicks();
	OSSLDataWrapperSerializers::SerializePrivateKey(writer, key);
	OSSLDataWrapperSerializers::SerializePublicKey(writer, key);
	writer << lastRevocation;
	UE_CLOG(!WriteSecret(bytes, path), LogServer, Warning,
		TEXT("%s cannot be written: invitations, and tokens of tools, are void once this server ends"), *path);
}

FString USampleServer::Sign(const TCHAR* use, const FString& payload) const
{
	const FTCHARToUTF8 text(*(use + payload));
	uint8 signature[64];
	size_t length = sizeof(signature);
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	const bool isSigned =
		EVP_DigestSignInit(context, nullptr, nullptr, nullptr, Key.Get<EVP_PKEY>()) == 1 &&
		EVP_DigestSign(context, signature, &length, reinterpret_cast<const uint8*>(text.Get()), size_t(text.Length())) == 1;
	EVP_MD_CTX_free(context);
	check(isSigned);
	return FBase64::Encode(signature, uint32(length));
}

bool USampleServer::IsGenuine(const TCHAR* use, const FString& token) const
{
	FString payload;
	FString fingerprint;
	TArray<uint8> signature;
	if (!token.Split(TEXT("."), &payload, &fingerprint) || !FBase64::Decode(fingerprint, signature))
	{
		return false;
	}
	const FTCHARToUTF8 text(*(use + payload));
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	const bool isGenuine = EVP_DigestVerifyInit(context, nullptr, nullptr, nullptr, Key.Get<EVP_PKEY>()) == 1 &&
						   EVP_DigestVerify(context, signature.GetData(), size_t(signature.Num()),
							   reinterpret_cast<const uint8*>(text.Get()), size_t(text.Length())) == 1;
	EVP_MD_CTX_free(context);
	return isGenuine;
}

// Tokens.

/** What stands before the dot. */
template <typename Token>
static FString GetPayload(const Token& token)
{
	return token.ToString().LeftChop(token.Fingerprint.Len() + 1);
}

FString USampleServer::IssueToken(EPrivilegeLevel level) const
{
	FServerAuthenticationToken token;
	token.PrivilegeLevel = level;
	token.Fingerprint = Sign(ForTools, GetPayload(token));
	return token.ToString();
}

EPrivilegeLevel USampleServer::CheckToken(const FString& text, FString& out_errorMessage) const
{
	FServerAuthenticationToken token;
	if (!token.FromString(text, out_errorMessage))
	{
		return EPrivilegeLevel::None;
	}
	if (!IsGenuine(ForTools, text))
	{
		out_errorMessage = TEXT("The token is not from this server");
		return EPrivilegeLevel::None;
	}
	return token.PrivilegeLevel;
}

FDateTime USampleServer::FindLastRevocation() const
{
	TArray<uint8> bytes;
	FOSSLKey key;
	FDateTime kept(0);
	const bool isKept = FFileHelper::LoadFileToArray(bytes, *GetKeyPath()) && ReadKey(bytes, key, kept);
	// A disk that cannot be written keeps an older one.
	return isKept && kept > LastRevocation ? kept : LastRevocation;
}

FDateTime USampleServer::GetDateAfterRevocation() const
{
	return FMath::Max(FDateTime::UtcNow(), FindLastRevocation() + FTimespan::FromSeconds(1.0));
}

EPrivilegeLevel USampleServer::CheckInvitation(const FString& text, FString& out_errorMessage) const
{
	const FTimespan lifetime = FTimespan::FromHours(24.0);
	FServerEntryToken token;
	if (!token.FromString(text, out_errorMessage))
	{
		return EPrivilegeLevel::None;
	}
	if (!IsGenuine(ForPlayers, text))
	{
		out_errorMessage = TEXT("The invitation is not from this server");
		return EPrivilegeLevel::None;
	}
	if (FDateTime::UtcNow() - token.IssueDate > lifetime)
	{
		out_errorMessage = TEXT("The invitation is too old");
		return EPrivilegeLevel::None;
	}
	const bool isRevoked = token.PrivilegeLevel == EPrivilegeLevel::Administrator && token.IssueDate <= FindLastRevocation();
	return isRevoked ? EPrivilegeLevel::Client : token.PrivilegeLevel;
}

// Connections with a key of their own.

void USampleServer::GetEncryptionKeyResponse(FEncryptionKeyResponse& out_response, const FString& encryptionToken)
{
	FString key;
	if (!ConnectionKeys.RemoveAndCopyValue(encryptionToken, key))
	{
		out_response.Response = EEncryptionResponse::InvalidToken;
		out_response.ErrorMsg = TEXT("Nobody was invited with this token");
		return;
	}
	out_response.Response = EEncryptionResponse::Success;
	out_response.EncryptionData.Identifier = encryptionToken;
	FBase64::Decode(key, out_response.EncryptionData.Key);
}

EEncryptionFailureAction USampleServer::GetEncryptionFailureAction(UNetConnection*)
{
	return EEncryptionFailureAction::RejectConnection;
}

// The interface for tools.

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
		const UClass* const server = USampleServer::StaticClass();
		handlers.Add({server->FindFunctionByName(TEXT("Invite")), TEXT("Invite"),
			TEXT("Makes an invitation with the right that the request names."), admins, 100});
		handlers.Add({server->FindFunctionByName(TEXT("QueryServerState")), TEXT("QueryServerState"),
			TEXT("Tells of the game that is played."), admins | Allow({EPrivilegeLevel::Client}), 0});
	});

FQPServerErrorResponse USampleServer::Ask(
	const FString& token, const FString& name, const FQPRequestPayload& request, FString& out_answer)
{
	FString error;
	const EPrivilegeLevel level = CheckToken(token, error);
	if (level == EPrivilegeLevel::None)
	{
		return FQPServerErrorResponse::Error(TEXT("invalid_token"), error, EHttpServerResponseCodes::Denied);
	}
	UFunction* const function = FindFunction(FName(*name));
	FQPRequestHandlerFunctionDefinition definition;
	if (!function || !FQPRequestManagerRegistry::Get().FindHandlerDefinitionForFunction(function, definition))
	{
		return FQPServerErrorResponse::Error(
			TEXT("unknown_function"), TEXT("The server has no such function"), EHttpServerResponseCodes::NotFound);
	}
	if (!definition.IsAllowedFor(level))
	{
		return FQPServerErrorResponse::Error(
			TEXT("insufficient_scope"), TEXT("This token does not allow it"), EHttpServerResponseCodes::Forbidden);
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

void USampleServer::Invite(const FString& request, FString& out_answer, FQPServerErrorResponse& out_response)
{
	const int64 level = StaticEnum<EPrivilegeLevel>()->GetValueByNameString(request);
	if (level != int64(EPrivilegeLevel::Client) && level != int64(EPrivilegeLevel::Administrator))
	{
		out_response =
			HTTPUtilities::CreateMissingParametersResponse({}, {{TEXT("privilegeLevel"), TEXT("Client or Administrator")}}, {});
		return;
	}
	uint8 random[48];
	RAND_bytes(random, sizeof(random));
	constexpr int32 KeyLength = 32;
	FQPServerJoinDataResponse invitation;
	invitation.EncryptionKey = FBase64::Encode(random, KeyLength);
	invitation.EncryptionToken = BytesToHex(random + KeyLength, sizeof(random) - KeyLength);
	invitation.ServerEntryToken.PrivilegeLevel = EPrivilegeLevel(level);
	invitation.ServerEntryToken.IssueDate = GetDateAfterRevocation();
	invitation.ServerEntryToken.Fingerprint = Sign(ForPlayers, GetPayload(invitation.ServerEntryToken));
	ConnectionKeys.Add(invitation.EncryptionToken, invitation.EncryptionKey);
	FJsonObjectConverter::UStructToJsonObjectString(invitation, out_answer);
}

void USampleServer::QueryServerState(const FString&, FString& out_answer, FQPServerErrorResponse& out_response)
{
	const UWorld* const world = GetGameInstance()->GetWorld();
	const AQPGameState* const game = world ? world->GetGameState<AQPGameState>() : nullptr;
	if (!game)
	{
		out_response = FQPServerErrorResponse::Error(
			TEXT("no_game"), TEXT("The server plays no game yet"), EHttpServerResponseCodes::ServiceUnavail);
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

// Administrators.

static AQPGameSession* GetSession(const UWorld* world)
{
	const AGameModeBase* const gameMode = world ? world->GetAuthGameMode() : nullptr;
	return gameMode ? Cast<AQPGameSession>(gameMode->GameSession) : nullptr;
}

void USampleServer::LoadAdmins()
{
	const FString path = GetPathOf(TEXT("Administrators.bin"));
	TArray<uint8> bytes;
	if (!FFileHelper::LoadFileToArray(bytes, *path))
	{
		return;
	}
	Admins.Empty();
	FMemoryReader reader(bytes);
	while (!reader.AtEnd() && !reader.IsError())
	{
		FAdmin admin;
		reader << admin.Name << admin.Identity;
		if (!reader.IsError())
		{
			Admins.Add(admin);
		}
	}
	UE_CLOG(reader.IsError(), LogServer, Warning, TEXT("%s is damaged. Name the administrators again who are missing"), *path);
}

void USampleServer::SaveAdmins()
{
	const FString path = GetPathOf(TEXT("Administrators.bin"));
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	for (FAdmin& admin : Admins)
	{
		writer << admin.Name << admin.Identity;
	}
	UE_CLOG(!WriteSecret(bytes, path), LogServer, Warning,
		TEXT("%s cannot be written: this change of who administers the server does not last"), *path);
}

bool USampleServer::ForgetAdmin(const FString& playerName)
{
	LoadAdmins();
	const bool wasAdmin = Admins.RemoveAll([&playerName](const FAdmin& admin) { return admin.Name == playerName; }) > 0;
	if (wasAdmin)
	{
		SaveAdmins();
	}
	// Invitations name nobody. Whoever has an unused one would be an admin all the same.
	LastRevocation = GetDateAfterRevocation();
	SaveKey();
	return wasAdmin;
}

bool USampleServer::IsAdmin(const FClientIdentityInfo& identity, const FUniqueNetIdRepl& login)
{
	LoadAdmins();
	return Admins.ContainsByPredicate(
		[&](const FAdmin& admin) { return JudgeClaim(identity, login, admin.Identity) == EClaim::Owner; });
}

void USampleServer::RememberAdmin(const AQPPlayerState& player)
{
	LoadAdmins();
	const auto isSame = [&player](const FAdmin& admin)
	{ return JudgeClaim(player.GetClientIdentity(), player.GetUniqueId(), admin.Identity) == EClaim::Owner; };
	Admins.RemoveAll(isSame);
	Admins.Add({player.GetPlayerName(), player.GetClientIdentity()});
	SaveAdmins();
}

void ASampleServerSession::AddAdmin(APlayerController* player)
{
	Super::AddAdmin(player);
	AQPPlayerController* const admin = Cast<AQPPlayerController>(player);
	if (admin && IsPlayerAdmin(admin))
	{
		admin->SetDSPrivilegeLevel(EPrivilegeLevel::Administrator);
		GetGameInstance()->GetSubsystem<USampleServer>()->RememberAdmin(*admin->GetPlayerState<AQPPlayerState>());
	}
}

void ASampleServerSession::RemoveAdmin(APlayerController* player)
{
	Super::RemoveAdmin(player);
	if (AQPPlayerController* const former = Cast<AQPPlayerController>(player))
	{
		former->SetDSPrivilegeLevel(EPrivilegeLevel::Client);
	}
}

// From the console of whoever runs the game. What admins type there from elsewhere comes by AQPGameSession::RunAdminCommand.

static TArray<AQPPlayerController*> FindPlayers(const UWorld& world, const FString& name)
{
	TArray<AQPPlayerController*> players;
	for (FConstPlayerControllerIterator it = world.GetPlayerControllerIterator(); it; ++it)
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(it->Get());
		if (player && player->PlayerState && player->PlayerState->GetPlayerName() == name)
		{
			players.Add(player);
		}
	}
	return players;
}

static bool AddAdmin(AQPGameSession& session, const FString& name)
{
	// Anybody can take somebody else's name, and be there first.
	const TArray<AQPPlayerController*> players = FindPlayers(*session.GetWorld(), name);
	const bool isClear = players.Num() == 1;
	if (isClear)
	{
		session.AddAdmin(players[0]);
	}
	return isClear;
}

static bool RemoveAdmin(AQPGameSession& session, const FString& name)
{
	USampleServer* const server = UGameInstance::GetSubsystem<USampleServer>(session.GetGameInstance());
	bool isChanged = server && server->ForgetAdmin(name);
	for (AQPPlayerController* const player : FindPlayers(*session.GetWorld(), name))
	{
		// Whoever hosts the game stays one.
		if (session.IsPlayerAdmin(player) && !player->IsLocalController())
		{
			session.RemoveAdmin(player);
			isChanged = true;
		}
	}
	return isChanged;
}

static void ChangeAdmins(
	const TArray<FString>& arguments, const UWorld* world, FOutputDevice& output, bool (*change)(AQPGameSession&, const FString&))
{
	AQPGameSession* const session = GetSession(world);
	const FString name = FString::Join(arguments, TEXT(" "));
	const bool isChanged = session && change(*session, name);
	UE_CLOG(isChanged, LogServer, Display, TEXT("The console changes who administers the game: \"%s\""), *name);
	output.Logf(
		isChanged ? TEXT("Done: %s") : TEXT("Nothing changes: nobody is called \"%s\" for whom it would, or several are"), *name);
}

static const FAutoConsoleCommand AddAdminCommand(TEXT("AddAdmin"),
	TEXT("AddAdmin NAME: this player administers the game from now on."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &AddAdmin); }));
static const FAutoConsoleCommand RemoveAdminCommand(TEXT("RemoveAdmin"),
	TEXT("RemoveAdmin NAME: this player is like all others again. A dedicated server forgets those who are not there, too."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &RemoveAdmin); }));
static const FAutoConsoleCommand KickCommand(TEXT("Kick"), TEXT("Kick NAME: this player has to leave, and may come back."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			AQPGameSession* const session = GetSession(world);
			const FString name = FString::Join(arguments, TEXT(" "));
			TArray<AQPPlayerController*> players = session ? FindPlayers(*world, name) : TArray<AQPPlayerController*>();
			const auto isAdmin = [session](const AQPPlayerController* player) { return session->IsPlayerAdmin(player); };
			if (AQPGameSession::IsRunningForAdmin() && players.RemoveAll(isAdmin) > 0 && players.IsEmpty())
			{
				output.Logf(TEXT("Only the host may do that: \"%s\" is an admin"), *name);
				return;
			}
			bool isKicked = false;
			for (AQPPlayerController* const player : players)
			{
				// Not whoever hosts the game.
				isKicked |=
					session->KickPlayer(player, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/YouGotKicked")));
			}
			output.Logf(isKicked ? TEXT("Done: %s") : TEXT("Nobody has joined who is called \"%s\""), *name);
		}));
static const FAutoConsoleCommand PlayersCommand(TEXT("Players"), TEXT("Who plays, and who of them administers the game."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>&, UWorld* world, FOutputDevice& output)
		{
			const AGameStateBase* const game = world ? world->GetGameState() : nullptr;
			for (const TObjectPtr<APlayerState>& each : game ? game->PlayerArray : TArray<TObjectPtr<APlayerState>>())
			{
				const AQPPlayerState* const player = Cast<AQPPlayerState>(each.Get());
				output.Logf(player && player->IsServerAdmin() ? TEXT("%s (administrator)") : TEXT("%s"), *each->GetPlayerName());
			}
			output.Logf(TEXT("%d play"), game ? game->PlayerArray.Num() : 0);
		}));
static void ListOrSetOption(const TArray<FString>& arguments, const UWorld* world, FOutputDevice& output)
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const FString id = arguments.IsEmpty() ? FString() : arguments[0];
	UQPUserSettingApplyType* const chosen = settings ? settings->FindUserSetting(id) : nullptr;
	const bool isForHost =
		chosen && AQPGameSession::IsRunningForAdmin() && !chosen->GetUserSetting()->bRelevantForDedicatedServer;
	if (isForHost && arguments.Num() > 1)
	{
		output.Log(TEXT("Only the host may do that. \"Option\" tells which ones admins may set"));
	}
	else if (chosen && arguments.Num() == 2 &&
			 (arguments[1].IsNumeric() || chosen->GetAppliedValue().GetType() == EVariantTypes::Name))
	{
		FVariant value;
		UQPUserSettingApplyType::StringAsVariant(arguments[1], chosen->GetAppliedValue().GetType(), value);
		const UQPUserSetting* const description = chosen->GetUserSetting();
		if (description->Limit(value) == value)
		{
			settings->SetOptionValue(id, value);
			settings->ApplyChanges();
		}
		else
		{
			const UQPUserSetting_Slider* const slider = CastChecked<UQPUserSetting_Slider>(description->ValueSelector);
			output.Logf(TEXT("Nothing changes: %s can be from %s to %s"), *id, *FString::SanitizeFloat(slider->MinValue),
				*FString::SanitizeFloat(slider->MaxValue));
		}
	}
	TArray<UQPUserSettingApplyType*> all;
	if (settings)
	{
		settings->GetAllUserSettings(all);
	}
	for (const UQPUserSettingApplyType* const setting : all)
	{
		const UQPUserSetting* const description = setting->GetUserSetting();
		if (chosen ? setting == chosen : description->bRelevantForDedicatedServer)
		{
			output.Logf(TEXT("%s %s: %s"), *setting->GetId(),
				*UQPUserSettingApplyType::VariantAsString(setting->GetAppliedValue()), *description->DisplayName.ToString());
		}
	}
	const bool isOfServers = !chosen || chosen->GetUserSetting()->bRelevantForDedicatedServer;
	if (isOfServers && world && world->GetNetMode() == NM_Client)
	{
		output.Logf(TEXT("This holds for games at this machine. The server where you play keeps its own: its console sets them"));
	}
}

static const FAutoConsoleCommand OptionCommand(TEXT("Option"),
	TEXT("Option NAME VALUE: sets an option of this machine, also for later. Without a value it only tells, without a name it "
		 "tells "
		 "those of servers."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ListOrSetOption(arguments, world, output); }));
static const FAutoConsoleCommand TravelCommand(TEXT("Travel"), TEXT("Travel MAP: everybody goes there, and a new game begins."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			FURL url(nullptr, arguments.IsEmpty() ? TEXT("") : *arguments[0], TRAVEL_Absolute);
			if (AQPGameSession::IsRunningForAdmin())
			{
				// Or they come back by another name, and have what belongs to others.
				url.RemoveOption(*AQPGameMode::AllowPossessAnyOption);
			}
			if (world->GetNetMode() == NM_ListenServer)
			{
				url.AddOption(TEXT("listen"));
			}
			if (!GEngine->MakeSureMapNameIsValid(url.Map) || !world->ServerTravel(url.ToString(), true))
			{
				output.Logf(TEXT("Nobody travels: there is no such map, or this is not the server"));
			}
		}));

// Who comes in.

namespace
{
	struct FSampleLogin : FDedicatedServerGameModeComponentPreLoginDataInterface
	{
		EPrivilegeLevel Level = EPrivilegeLevel::Client;
	};
}

USampleServer& USampleServerRules::GetServer() const
{
	return *GetOwnerGameMode()->GetGameInstance()->GetSubsystem<USampleServer>();
}

bool USampleServerRules::PreLogin(UPlayer*, const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage,
	TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data)
{
	const TSharedPtr<FSampleLogin> login = MakeShared<FSampleLogin>();
	const FString invitation = UGameplayStatics::ParseOption(options, TEXT("Invitation"));
	if (!invitation.IsEmpty())
	{
		login->Level = GetServer().CheckInvitation(invitation, errorMessage);
	}
	else if (GetServer().IsAdmin(FQPClientIdentityHelpers::Read(options, uniqueId), uniqueId))
	{
		login->Level = EPrivilegeLevel::Administrator;
	}
	out_data = login;
	return login->Level == EPrivilegeLevel::Client || login->Level == EPrivilegeLevel::Administrator;
}

void USampleServerRules::PostLogin(
	APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data)
{
	const EPrivilegeLevel level = static_cast<const FSampleLogin&>(*data).Level;
	if (AQPPlayerController* const player = Cast<AQPPlayerController>(newPlayer))
	{
		player->SetDSPrivilegeLevel(level);
	}
	if (level == EPrivilegeLevel::Administrator)
	{
		// When the player has what they left here: the right is told there.
		GetWorld()->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(newPlayer,
			[newPlayer]
			{
				if (AQPGameSession* const session = GetSession(newPlayer->GetWorld()))
				{
					session->AddAdmin(newPlayer);
				}
			}));
	}
}

TSubclassOf<AQPGameSession> USampleServerRules::OverrideGameSessionClass(TSubclassOf<AQPGameSession>) const
{
	return ASampleServerSession::StaticClass();
}
