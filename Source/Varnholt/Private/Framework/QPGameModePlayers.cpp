#include "AssetRegistry/IAssetRegistry.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPRemoteCallObject.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

// What players can ask of the server.

void AQPGameMode::DiscoverDefaultRemoteCallObjects()
{
	TSet<FTopLevelAssetPath> found;
	IAssetRegistry::GetChecked().GetDerivedClassNames(
		{UQPRemoteCallObject::StaticClass()->GetClassPathName()}, TSet<FTopLevelAssetPath>(), found);
	TArray<FString> paths;
	for (const FTopLevelAssetPath& path : found)
	{
		// Leftovers of an editor
		const FString name = path.GetAssetName().ToString();
		if (!name.StartsWith(TEXT("SKEL_"), ESearchCase::IgnoreCase) &&
			!name.StartsWith(TEXT("REINST_"), ESearchCase::IgnoreCase))
		{
			paths.Add(path.ToString());
		}
	}
	paths.Sort();
	mRemoteCallObjectsClassNames.Empty();
	for (const FString& path : paths)
	{
		const TSubclassOf<UQPRemoteCallObject> type = LoadClass<UQPRemoteCallObject>(nullptr, *path);
		if (type && !type->HasAnyClassFlags(CLASS_Abstract) && type.GetDefaultObject()->ShouldRegisterRemoteCallObject(this))
		{
			RegisterRemoteCallObjectClass(type);
		}
	}
	UE_LOG(LogGame, Log, TEXT("Discovered %d Remote Call Objects on AQPGameMode::InitGame"), mRemoteCallObjectsClassNames.Num());
}

bool AQPGameMode::RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass)
{
	if (!inClass || inClass->HasAnyClassFlags(CLASS_Abstract) || mRemoteCallObjectsClassNames.Contains(inClass))
	{
		return false;
	}
	mRemoteCallObjectsClassNames.Add(inClass);
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		if (AQPPlayerController* const player = Cast<AQPPlayerController>(it->Get()))
		{
			player->RegisterRemoteCallObjectClass(inClass);
		}
	}
	UE_LOG(LogGame, Verbose, TEXT("AQPGameMode::RegisterRemoteCallObjectClass: Registered Remote Call Object '%s'"),
		*inClass->GetFullName());
	return true;
}

// They come.

static FClientIdentityInfo GetIdentity(const APlayerState* state)
{
	const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
	return player ? player->GetClientIdentity() : FClientIdentityInfo();
}

/** Anybody can give any name. What was left waits for the machine that left it, which is known to itself and to its servers alone. */
static bool IsFromItsMachine(const FClientIdentityInfo& identity, const APlayerState* left)
{
	const FClientIdentityInfo known = GetIdentity(left);
	return known.OfflineId.IsEmpty() || FQPClientIdentityHelpers::IsSameMachine(identity, known);
}

/** Whether the name was theirs before it was that of whoever plays under it now. */
static bool HasOlderRight(const FClientIdentityInfo& identity, const FUniqueNetIdRepl& login, const AQPPlayerState& present,
	const TArray<TObjectPtr<APlayerState>>& left)
{
	return present.HasBorrowedName() &&
		   left.ContainsByPredicate(
			   [&](const APlayerState* state)
			   {
				   const AQPPlayerState* const player = IsValid(state) ? Cast<AQPPlayerState>(state) : nullptr;
				   return player && !player->HasBorrowedName() && IsFromItsMachine(identity, player) &&
						  FQPClientIdentityHelpers::Recognize(identity, login, player->GetClientIdentity()) > 0.f;
			   });
}

/**
 * One person plays once. A machine that dies says no goodbye, and whoever comes back from it shall find what was left, not stand
 * beside it; but nobody else takes the place of somebody whose connection is only silent. Whoever came by a name that somebody else
 * had before gives way to them. Answers why they cannot come.
 */
FString AQPGameMode::ReplaceEarlierConnection(const FString& options, const FUniqueNetIdRepl& uniqueId) const
{
	const FClientIdentityInfo identity = FQPClientIdentityHelpers::Read(options, uniqueId);
	TArray<UNetConnection*> earlier;
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		const AQPPlayerState* const present = it->Get()->GetPlayerState<AQPPlayerState>();
		if (!present || FQPClientIdentityHelpers::Recognize(identity, uniqueId, present->GetClientIdentity()) == 0.f)
		{
			continue;
		}
		UNetConnection* const connection = Cast<UNetConnection>(it->Get()->Player.Get());
		if (!connection)
		{
			return FString::Printf(TEXT("%s hosts this game. Two people on one machine need two names: start with -Login=NAME"),
				*present->GetPlayerName());
		}
		if (!FQPClientIdentityHelpers::IsSameMachine(identity, present->GetClientIdentity()) &&
			!HasOlderRight(identity, uniqueId, *present, InactivePlayerArray))
		{
			return FString::Printf(
				TEXT("%s plays already, at another machine. After a failure there, the place is free in a minute"),
				*present->GetPlayerName());
		}
		earlier.Add(connection);
	}
	for (UNetConnection* const connection : earlier)
	{
		connection->Close(ENetCloseResult::Refused,
			TEXT("The player of that name has come back. If that was not you, take another name: start with -Login=NAME"));
		connection->CleanUp();
	}
	return FString();
}

void AQPGameMode::PreLogin(
	const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	// Now already, since a full server has room for whoever comes back.
	errorMessage = ReplaceEarlierConnection(options, uniqueId);
	if (errorMessage.IsEmpty())
	{
		Super::PreLogin(options, address, uniqueId, errorMessage);
	}
}

APlayerController* AQPGameMode::Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal, const FString& options,
	const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface> data;
	if (mDedicatedServerInterface && !mDedicatedServerInterface->PreLogin(newPlayer, options, uniqueId, errorMessage, data))
	{
		return nullptr;
	}
	errorMessage = remoteRole == ROLE_AutonomousProxy ? ReplaceEarlierConnection(options, uniqueId) : FString();
	if (!errorMessage.IsEmpty())
	{
		return nullptr;
	}
	APlayerController* const controller = Super::Login(newPlayer, remoteRole, portal, options, uniqueId, errorMessage);
	if (!controller)
	{
		return nullptr;
	}
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->PostLogin(controller, data);
	}
	if (AQPPlayerState* const player = controller->GetPlayerState<AQPPlayerState>())
	{
		player->SetClientIdentity(FQPClientIdentityHelpers::Read(options, uniqueId));
	}
	return controller;
}

void AQPGameMode::PostLogin(APlayerController* newPlayer)
{
	AQPPlayerController* const controller = Cast<AQPPlayerController>(newPlayer);
	if (controller)
	{
		for (const TSubclassOf<UQPRemoteCallObject>& type : mRemoteCallObjectsClassNames)
		{
			controller->RegisterRemoteCallObjectClass(type);
		}
		controller->Server_Respawn();
	}
	Super::PostLogin(newPlayer);
	if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld()))
	{
		time->ForceReplicateTimeToClients();
	}
	AQPPlayerState* const player = newPlayer->GetPlayerState<AQPPlayerState>();
	AQPGameState* const gameState = GetGameState<AQPGameState>();
	if (player && gameState)
	{
		gameState->ClaimPlayerColor(player);
		BroadcastChatMessage(player, TEXT("Players/Messages/JoinedGame"));
	}
}

void AQPGameMode::Logout(AController* exiting)
{
	exiting->UnPossess();
	AQPPlayerState* const player = exiting->GetPlayerState<AQPPlayerState>();
	AQPGameState* const gameState = GetGameState<AQPGameState>();
	if (player && gameState)
	{
		BroadcastChatMessage(player, TEXT("Players/Messages/LeftGame"));
		gameState->ReleasePlayerColor(player);
	}
	Super::Logout(exiting);
	if (player && !GetWorld()->bIsTearingDown && player->IsAsTheyCame() && InactivePlayerArray.Remove(player) > 0)
	{
		player->GetOwnedPawn()->Destroy();
		player->Destroy();
	}
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyPlayerLogout(exiting);
	}
}

void AQPGameMode::BroadcastChatMessage(AQPPlayerState* player, const TCHAR* key) const
{
	const AQPGameState* const gameState = GetGameState<AQPGameState>();
	if (gameState->GetChatManager())
	{
		const FString text = FText::FromStringTable(TEXT("Menus_UI"), key).ToString();
		gameState->GetChatManager()->Multicast_BroadcastChatMessage(
			FChatMessageStruct(text, player, float(gameState->GetServerWorldTimeSeconds())));
	}
}

// They come back.

/**
 * Who starts without saying who plays has another account at each machine, but mostly the same name. So hosts find themselves again when
 * they have moved with their saves; unless it may be somebody else.
 */
static APlayerState* FindOnlyOneOfName(const TArray<TObjectPtr<APlayerState>>& left, const FString& name)
{
	APlayerState* found = nullptr;
	for (APlayerState* const state : left)
	{
		const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
		AQPCharacterPlayer* const body = player ? Cast<AQPCharacterPlayer>(player->GetOwnedPawn()) : nullptr;
		// States have no name before somebody plays them.
		if (IsValid(body) && body->GetActorRepresentationText().ToString() == name)
		{
			if (found)
			{
				return nullptr;
			}
			found = state;
		}
	}
	return found;
}

bool AQPGameMode::FindInactivePlayer(APlayerController* controller)
{
	check(controller && controller->PlayerState);
	if (MustSpectate(controller))
	{
		return false;
	}
	const FClientIdentityInfo identity = GetIdentity(controller->PlayerState);
	InactivePlayerArray.RemoveAll([](const TObjectPtr<APlayerState>& state) { return !IsValid(state.Get()); });

	TArray<APlayerState*> candidates;
	APlayerState* best = nullptr;
	float bestScore = 0.f;
	bool isBestPreferred = false;
	bool isNameOfAnother = false;
	bool hasRightfulOwner = false;
	for (APlayerState* const state : InactivePlayerArray)
	{
		const float score =
			FQPClientIdentityHelpers::Recognize(identity, controller->PlayerState->GetUniqueId(), GetIdentity(state));
		if (score == 0.f)
		{
			continue;
		}
		// Whoever sits at the server's own machine has the save, too, and may have brought it from another one. And the host may say that
		// names are enough, for those who have a new machine.
		const bool isFromItsMachine = IsFromItsMachine(identity, state);
		if (!isFromItsMachine && !controller->IsLocalController() && !mAllowPossessAny)
		{
			const AQPPlayerState* const other = Cast<AQPPlayerState>(state);
			isNameOfAnother = true;
			hasRightfulOwner |= other && !other->HasBorrowedName();
			continue;
		}
		if (isFromItsMachine)
		{
			candidates.Add(state);
		}
		const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
		// A guest of the host's name is not the host; and whoever waits for the host's help has begun anew meanwhile.
		const bool isPreferred = mAllowPossessAny ? player && !player->HasBorrowedName() : isFromItsMachine;
		if (!best || isPreferred > isBestPreferred || (isPreferred == isBestPreferred && score > bestScore))
		{
			best = state;
			bestScore = score;
			isBestPreferred = isPreferred;
		}
	}
	if (!best && controller->IsLocalController())
	{
		best = FindOnlyOneOfName(InactivePlayerArray, controller->PlayerState->GetPlayerName());
	}
	if (!best)
	{
		AQPPlayerState* const player = controller->GetPlayerState<AQPPlayerState>();
		if (player && isNameOfAnother)
		{
			UE_LOG(LogGame, Display,
				TEXT("%s comes from another machine than before and begins anew. What was left waits there."),
				*player->GetPlayerName());
			player->SetHasBorrowedName(true);
		}
		const ULocalPlayer* const host = controller->GetLocalPlayer();
		const bool mayTakeAny = mAllowPossessAny || (host && !host->GetCachedUniqueNetId().IsValid());
		return mayTakeAny && TakeOverAnyBody(controller);
	}

	const FClientIdentityInfo taken = GetIdentity(best);
	const FString name = controller->PlayerState->GetPlayerName();
	TakeOverInactiveState(controller, best);
	// Nobody else is this person any more.
	for (APlayerState* const other : candidates)
	{
		AQPPlayerState* const player = Cast<AQPPlayerState>(other);
		if (player && player != best)
		{
			UE_LOG(LogGame, Log,
				TEXT("Substracting identity of player known as (%s) from player state with last known name of (%s)."), *name,
				*player->GetPlayerName());
			player->SetClientIdentity(FQPClientIdentityHelpers::Subtract(player->GetClientIdentity(), taken));
			player->SetUniqueId(FUniqueNetIdRepl());
		}
	}
	if (AQPPlayerState* const player = controller->GetPlayerState<AQPPlayerState>())
	{
		player->SetClientIdentity(FQPClientIdentityHelpers::Merge(identity, taken));
		// Whoever has two accounts may take up one of somebody else's.
		if (hasRightfulOwner)
		{
			player->SetHasBorrowedName(true);
		}
	}
	return true;
}

static AQPCharacterPlayer* FindLivingBody(const APlayerState* state)
{
	const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
	AQPCharacterPlayer* const body = player ? Cast<AQPCharacterPlayer>(player->GetOwnedPawn()) : nullptr;
	return IsValid(body) && body->IsAliveAndWell() ? body : nullptr;
}

bool AQPGameMode::TakeOverAnyBody(APlayerController* controller)
{
	for (APlayerState* const state : InactivePlayerArray)
	{
		if (FindLivingBody(state))
		{
			UE_LOG(LogGame, Log, TEXT("AllowPossessAny taking over first inactive state (%s) for player state (%s) "),
				*state->GetName(), *controller->PlayerState->GetName());
			const FClientIdentityInfo identity = GetIdentity(controller->PlayerState);
			AQPPlayerState* const player = CastChecked<AQPPlayerState>(state);
			TakeOverInactiveState(controller, player);
			player->SetClientIdentity(FQPClientIdentityHelpers::Merge(identity, player->GetClientIdentity()));
			return true;
		}
	}
	return false;
}

void AQPGameMode::TakeOverInactiveState(APlayerController* controller, APlayerState* inactive)
{
	APlayerState* const joined = controller->PlayerState;
	controller->PlayerState = inactive;
	inactive->SetOwner(controller);
	inactive->SetReplicates(true);
	inactive->SetLifeSpan(0.f);
	OverridePlayerState(controller, joined);
	GameState->AddPlayerState(inactive);
	InactivePlayerArray.Remove(inactive);

	joined->SetIsInactive(true);
	joined->SetUniqueId(FUniqueNetIdRepl());
	joined->Destroy();
	inactive->OnReactivated();
}

/** Others may have built where it waited, or stand there. */
static void FindRoom(AQPCharacterPlayer& body, AGameModeBase& gameMode)
{
	constexpr double Distances[] = {300, 600, 1200, 2400};
	constexpr int32 NumDirections = 8;
	UWorld* const world = body.GetWorld();
	const FVector here = body.GetActorLocation();
	const FRotator rotation = body.GetActorRotation();
	if (!body.GetActorEnableCollision() || body.IsHeld() || !world->EncroachingBlockingGeometry(&body, here, rotation))
	{
		return;
	}
	FVector place = here;
	bool isFound = world->FindTeleportSpot(&body, place, rotation);
	for (const double distance : Distances)
	{
		for (int32 index = 0; !isFound && index < NumDirections; ++index)
		{
			const FVector aside = here + FRotator(0, 360. * index / NumDirections, 0).Vector() * distance;
			FHitResult ground;
			if (world->LineTraceSingleByChannel(ground, aside + FVector(0, 0, 500), aside - FVector(0, 0, 1000), ECC_Pawn))
			{
				place = ground.ImpactPoint + FVector(0, 0, body.GetSimpleCollisionHalfHeight() + 1);
				isFound = world->FindTeleportSpot(&body, place, rotation);
			}
		}
	}
	const AActor* const start = isFound ? nullptr : gameMode.ChoosePlayerStart(body.GetController());
	body.TeleportTo(start ? start->GetActorLocation() : place, rotation, false, true);
}

void AQPGameMode::RestartPlayer(AController* newPlayer)
{
	if (!IsValid(newPlayer))
	{
		return;
	}
	check(newPlayer->PlayerState);
	AQPCharacterPlayer* const body = FindLivingBody(newPlayer->PlayerState);
	if (IsValidPawnToReclaim(body))
	{
		// Some left the game at the wheel.
		APawn* const pawn = body->IsDrivingVehicle() ? static_cast<APawn*>(body->GetDrivenVehicle()) : body;
		newPlayer->Possess(pawn);
		FindRoom(*body, *this);
		FinishRestartPlayer(newPlayer, pawn->GetActorRotation());
		return;
	}
	newPlayer->StartSpot = nullptr;
	Super::RestartPlayer(newPlayer);
}

APawn* AQPGameMode::SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform)
{
	APawn* const pawn = Super::SpawnDefaultPawnAtTransform_Implementation(NewPlayer, SpawnTransform);
	if (AQPPlayerState* const player = NewPlayer->GetPlayerState<AQPPlayerState>())
	{
		player->SetOwnedPawn(pawn);
	}
	return pawn;
}
