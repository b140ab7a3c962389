#include "Algo/StableSort.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Kismet/GameplayStatics.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPRemoteCallObject.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

void AQPGameMode::DiscoverDefaultRemoteCallObjects()
{
	TSet<FTopLevelAssetPath> found;
	IAssetRegistry::GetChecked().GetDerivedClassNames({UQPRemoteCallObject::StaticClass()->GetClassPathName()}, found);
	TArray<FString> paths;
	for (const FTopLevelAssetPath& path : found)
	{
		// Skips temporary classes, which have these prefixes.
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

// Joining the game

static TArray<AQPPlayerState*> ListPlayers(const TArray<TObjectPtr<APlayerState>>& states)
{
	TArray<AQPPlayerState*> players;
	for (APlayerState* const state : states)
	{
		if (AQPPlayerState* const player = IsValid(state) ? Cast<AQPPlayerState>(state) : nullptr)
		{
			players.Add(player);
		}
	}
	return players;
}

/** Compares two players as IsSamePlayer does. Old saves contain no computer IDs, so a matching account is enough there. */
static bool IsSamePerson(const FClientIdentityInfo& who, const FClientIdentityInfo& known)
{
	const bool isOld = known.OfflineId.IsEmpty() && !who.OfflineId.IsEmpty();
	return FQPClientIdentityHelpers::IsSamePlayer(who, known) ||
		   (isOld && FQPClientIdentityHelpers::CalcMatchScore(who, known) > 0.f);
}

/** Returns true if the player `who` gets this state back without the host's permission. */
static bool IsStateOf(const FClientIdentityInfo& who, const AQPPlayerState* player)
{
	return IsSamePerson(who, player->GetClientIdentity()) ||
		   player->mOwnerIdentities.ContainsByPredicate(
			   [&who](const FClientIdentityInfo& owner) { return FQPClientIdentityHelpers::IsSamePlayer(who, owner); });
}

static TArray<AQPPlayerState*> FindAccount(const TArray<AQPPlayerState*>& players, const FUniqueNetIdRepl& account)
{
	return players.FilterByPredicate(
		[&account](const AQPPlayerState* player) { return account.IsValid() && player->GetUniqueId() == account; });
}

/** Renews the stored identities of the player who joins, so that players of earlier versions get their characters back. */
static void RenewIdentities(const TArray<AQPPlayerState*>& players, const FString& options, const FUniqueNetIdRepl& uniqueId)
{
	const FClientIdentityInfo who = FQPClientIdentityHelpers::Read(options, uniqueId);
	const FString formerLogin = UGameplayStatics::ParseOption(options, TEXT("FormerLogin"));
	for (AQPPlayerState* const player : players)
	{
		FClientIdentityInfo identity = player->GetClientIdentity();
		FQPClientIdentityHelpers::Renew(identity, who, formerLogin);
		player->SetClientIdentity(identity);
		for (FClientIdentityInfo& owner : player->mOwnerIdentities)
		{
			FQPClientIdentityHelpers::Renew(owner, who, formerLogin);
		}
	}
}

FString AQPGameMode::ClaimAccount(const FString& options, const FUniqueNetIdRepl& uniqueId)
{
	const FClientIdentityInfo who = FQPClientIdentityHelpers::Read(options, uniqueId);
	const TArray<AQPPlayerState*> present = FindAccount(ListPlayers(GameState->PlayerArray), uniqueId);
	TArray<AQPPlayerState*> known = FindAccount(ListPlayers(InactivePlayerArray), uniqueId);
	known.Append(present);
	const bool mayClaim = known.IsEmpty() || mAllowPossessAny ||
						  known.ContainsByPredicate([&who](const AQPPlayerState* player) { return IsStateOf(who, player); });
	for (const AQPPlayerState* const player : present)
	{
		const APlayerController* const controller = player->GetPlayerController();
		UNetConnection* const connection = controller ? Cast<UNetConnection>(controller->Player.Get()) : nullptr;
		if (!connection)
		{
			return FString::Printf(
				TEXT("The host of this game is already called %s. Start your game with another name: -Login=NAME"),
				*player->GetPlayerName());
		}
		if (IsSamePerson(who, player->GetClientIdentity()))
		{
			connection->Close(
				ENetCloseResult::Refused, TEXT("Somebody has joined this game with your name from the same computer. "
											   "If that was not you, start your game with another name: -Login=NAME"));
			connection->CleanUp();
		}
		else if (mayClaim)
		{
			return FString::Printf(
				TEXT("%s is already in this game on another computer. If that is you, leave the game there, or wait a minute "
					 "if that computer has lost its connection. Otherwise, start your game with another name: -Login=NAME"),
				*player->GetPlayerName());
		}
	}
	return mayClaim ? FString()
					: TEXT("In this game, your name belongs to a player on another computer. Start your game with another name: "
						   "-Login=NAME. If you are that player, ask the host to start the game with ?allowPossessAny");
}

bool AQPGameMode::MayBeNew(const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId)
{
	// Limits the new players from one address, because the characters of all who have changed something stay in the world. A manipulated
	// client could otherwise join again and again with new names, until the server is too slow. Players who are still here do not count,
	// because a whole school may have one address.
	constexpr double seconds = 3600.;
	constexpr int32 mostFromAddress = 100;
	const double begin = GetWorld()->GetRealTimeSeconds() - seconds;
	mNewcomers.RemoveAll([begin](const FNewcomer& newcomer) { return !newcomer.Player.IsValid() || newcomer.Time < begin; });
	int32 count = 0;
	for (const FNewcomer& newcomer : mNewcomers)
	{
		count += newcomer.Address == address && newcomer.Player->IsInactive();
	}
	if (count < mostFromAddress || mAllowPossessAny)
	{
		return true;
	}
	const FClientIdentityInfo who = FQPClientIdentityHelpers::Read(options, uniqueId);
	return ListPlayers(InactivePlayerArray)
		.ContainsByPredicate([&who](const AQPPlayerState* player) { return IsStateOf(who, player); });
}

void AQPGameMode::PreLogin(
	const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	RenewIdentities(ListPlayers(InactivePlayerArray), options, uniqueId);
	// Called here and not only in Login(), because closing the earlier connection may free a place on a full server.
	errorMessage = ClaimAccount(options, uniqueId);
	if (errorMessage.IsEmpty() && !MayBeNew(options, address, uniqueId))
	{
		errorMessage = TEXT("Too many new players have joined from this network address. Try again in an hour");
	}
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
	RenewIdentities(ListPlayers(InactivePlayerArray), options, uniqueId);
	// Repeats the check from PreLogin, because the same person may have joined from another computer meanwhile.
	errorMessage = remoteRole == ROLE_AutonomousProxy ? ClaimAccount(options, uniqueId) : FString();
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
	if (player && !GetWorld()->bIsTearingDown && InactivePlayerArray.Contains(player) && player->IsBodyAsItCame())
	{
		// Destroys the unchanged character. If the player returns, they start with the same items again.
		player->GetOwnedPawn()->Destroy();
		player->UnmarkAsReceivedInitialItems();
		if (player->HasNothingOfTheirOwn())
		{
			// Otherwise, the saves of a public server would grow with each visitor.
			InactivePlayerArray.Remove(player);
			player->Destroy();
		}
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
			FChatMessageStruct(text, player, gameState->GetServerWorldTimeSeconds()));
	}
}

// Players who have left the game and join again

static AQPCharacterPlayer* FindLivingBody(const APlayerState* state)
{
	const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
	AQPCharacterPlayer* const body = player ? Cast<AQPCharacterPlayer>(player->GetOwnedPawn()) : nullptr;
	return IsValid(body) && body->IsAliveAndWell() ? body : nullptr;
}

/** Finds the state of an absent player by name only. Returns null if several players have the name of the joining player. */
static AQPPlayerState* FindByName(const TArray<AQPPlayerState*>& left, const AQPPlayerState& joining)
{
	const auto hasName = [&joining](const AQPPlayerState* player)
	{
		// Uses the character's name, because the player state has none after loading.
		AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(player->GetOwnedPawn());
		return IsValid(body) && body->GetActorRepresentationText().ToString() == joining.GetPlayerName();
	};
	TArray<AQPPlayerState*> found = FindAccount(left, joining.GetUniqueId());
	found = found.IsEmpty() ? left.FilterByPredicate(hasName) : found;
	if (found.Num() > 1)
	{
		// The player may already have begun anew on this computer.
		found.RemoveAll([&joining](const AQPPlayerState* player)
			{ return player->GetClientIdentity().OfflineId == joining.GetClientIdentity().OfflineId; });
	}
	if (found.IsEmpty() && !joining.GetUniqueId().IsValid() && joining.GetPlayerController()->IsLocalController())
	{
		// The save may come from another computer, so a host without an account gets any living character.
		AQPPlayerState* const* const living = left.FindByPredicate(FindLivingBody);
		return living ? *living : nullptr;
	}
	return found.Num() == 1 ? found[0] : nullptr;
}

bool AQPGameMode::FindInactivePlayer(APlayerController* controller)
{
	check(controller && controller->PlayerState);
	const AQPPlayerState* const joining = controller->GetPlayerState<AQPPlayerState>();
	if (!joining || MustSpectate(controller))
	{
		return false;
	}
	const FClientIdentityInfo who = joining->GetClientIdentity();
	const FString name = joining->GetPlayerName();
	InactivePlayerArray.RemoveAll([](const TObjectPtr<APlayerState>& state) { return !IsValid(state.Get()); });
	TArray<AQPPlayerState*> own;
	TArray<AQPPlayerState*> others;
	for (AQPPlayerState* const player : ListPlayers(InactivePlayerArray))
	{
		(IsStateOf(who, player) ? own : others).Add(player);
	}
	// Players with several online accounts may have several states. The best match comes first. States without a computer ID come last,
	// because anybody can leave behind one that claims the account of another player.
	Algo::StableSortBy(own,
		[&who](const AQPPlayerState* player)
		{
			const FClientIdentityInfo& known = player->GetClientIdentity();
			return (known.OfflineId.IsEmpty() ? 2.f : 0.f) - FQPClientIdentityHelpers::CalcMatchScore(who, known);
		});
	AQPPlayerState* found = own.IsEmpty() ? nullptr : own[0];

	// Players who have a character here keep it, even if the name would be enough to get another one.
	const bool hasCharacter = found && found->HasReceiveInitialItems();
	if (!hasCharacter && (mAllowPossessAny || controller->IsLocalController()))
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(controller);
		if (AQPPlayerState* const other = FindByName(others, *joining))
		{
			UE_LOG(LogGame, Log, TEXT("AllowPossessAny taking over first inactive state (%s) for player state (%s) "),
				*other->GetName(), *joining->GetName());
			found = other;
			found->mOwnerIdentities.Empty();
		}
		else if (player && !others.IsEmpty())
		{
			AQPChatManager::TellNewPlayer(
				player, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/BeginsAnew")).ToString());
		}
	}
	if (!found)
	{
		if (!controller->IsLocalController())
		{
			const UNetConnection* const connection = controller->GetNetConnection();
			mNewcomers.Add(
				{joining, connection ? connection->LowLevelGetRemoteAddress() : FString(), GetWorld()->GetRealTimeSeconds()});
		}
		return false;
	}
	TArray<FClientIdentityInfo>& owners = found->mOwnerIdentities;
	if (!owners.IsEmpty() && FQPClientIdentityHelpers::IsSamePlayer(who, owners[0]))
	{
		// The original owner is back. From now on, the others get this state only if they have the same account.
		owners.RemoveAll(
			[&who](const FClientIdentityInfo& owner) { return FQPClientIdentityHelpers::CalcMatchScore(who, owner) == 0.f; });
	}
	const FClientIdentityInfo identity = FQPClientIdentityHelpers::Merge(who, found->GetClientIdentity());
	GiveBackPlayerState(controller, found);
	found->SetClientIdentity(identity);
	own.Remove(found);
	for (AQPPlayerState* const other : own)
	{
		UE_LOG(LogGame, Log,
			TEXT("Substracting identity of player known as (%s) from player state with last known name of (%s)."), *name,
			*other->GetPlayerName());
		other->SetClientIdentity(FQPClientIdentityHelpers::Subtract(other->GetClientIdentity(), identity));
		other->SetUniqueId(FUniqueNetIdRepl());
	}
	return true;
}

/** Moves the character if something was built at its location, or another character stands there. */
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
			if (world->LineTraceSingleByChannel(ground, aside + FVector(0, 0, 500), aside - FVector(0, 0, 1000), ECC_Pawn) &&
				!ground.bStartPenetrating)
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
		// Players who left the game while driving a vehicle continue in that vehicle.
		APawn* const pawn = body->IsDrivingVehicle() ? static_cast<APawn*>(body->GetDrivenVehicle()) : body;
		newPlayer->Possess(pawn);
		FindRoom(*body, *this);
		FinishRestartPlayer(newPlayer, pawn->GetActorRotation());
		return;
	}
	newPlayer->StartSpot = nullptr;
	Super::RestartPlayer(newPlayer);
	if (AQPCharacterPlayer* const newBody = newPlayer->GetPawn<AQPCharacterPlayer>())
	{
		FindRoom(*newBody, *this);
	}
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
