#include "AssetRegistry/IAssetRegistry.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPResourceMiner.h"
#include "Equipment/QPResourceScanner.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Online/QPChatManager.h"
#include "Player/Belongings.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPRemoteCallObject.h"
#include "Storage/QPCrate.h"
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

static FKnownPlayer Describe(const APlayerState* state)
{
	FKnownPlayer known;
	if (const AQPPlayerState* const player = IsValid(state) ? Cast<AQPPlayerState>(state) : nullptr)
	{
		known.Identity = player->GetClientIdentity();
		known.Owners = player->GetOwnerIdentities();
		known.HasBorrowedName = player->HasBorrowedName();
		AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(player->GetOwnedPawn());
		if (IsValid(body))
		{
			// Uses the character's name, because the PlayerState of a disconnected player may have no name.
			known.Name = body->GetActorRepresentationText().ToString();
			known.IsAlive = body->IsAliveAndWell();
		}
	}
	return known;
}

static TArray<FKnownPlayer> DescribeAll(const TArray<TObjectPtr<APlayerState>>& states)
{
	TArray<FKnownPlayer> known;
	for (const APlayerState* const state : states)
	{
		known.Add(Describe(state));
	}
	return known;
}

/** Closes the connection that a returning player's crashed client left open. Returns an error message if the player cannot join. */
FString AQPGameMode::ReplaceEarlierConnection(const FString& options, const FUniqueNetIdRepl& uniqueId)
{
	const FComingPlayer who{.Identity = FQPClientIdentityHelpers::Read(options, uniqueId), .Login = uniqueId};
	const TArray<FKnownPlayer> left = DescribeAll(InactivePlayerArray);
	TArray<UNetConnection*> earlier;
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		const APlayerState* const state = it->Get()->PlayerState;
		UNetConnection* const connection = Cast<UNetConnection>(it->Get()->Player.Get());
		FKnownPlayer present = Describe(state);
		present.IsHost = !connection;
		switch (Meet(who, present, left))
		{
		case EMeeting::Strangers:
			break;
		case EMeeting::Replaces:
			earlier.Add(connection);
			break;
		case EMeeting::IsHost:
			return FString::Printf(
				TEXT("The host of this game is already called %s. Start your game with another name: -Login=NAME"),
				*state->GetPlayerName());
		case EMeeting::PlaysElsewhere:
			return FString::Printf(TEXT("%s is already in this game on another computer. If that computer has lost its "
										"connection, try again in a minute"),
				*state->GetPlayerName());
		}
	}
	for (UNetConnection* const connection : earlier)
	{
		connection->Close(ENetCloseResult::Refused, TEXT("Somebody has joined this game with your name from the same computer. "
														 "If that was not you, start your game with another name: -Login=NAME"));
		connection->CleanUp();
	}
	return FString();
}

void AQPGameMode::PreLogin(
	const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	// Called here and not only in Login(), because closing the earlier connection may free a place on a full server.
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
	// Repeats the check from PreLogin, because the same person may have joined from another computer meanwhile.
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
	if (player && !GetWorld()->bIsTearingDown && InactivePlayerArray.Contains(player) && player->IsBodyAsItCame())
	{
		// Destroys the unchanged character. If the player returns, they start with the same items again.
		player->GetOwnedPawn()->Destroy();
		player->UnmarkAsReceivedInitialItems();
		if (player->HasNothingOfTheirOwn())
		{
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

/** Returns the items that were kept for the player's next character. */
static TArray<FInventoryStack> ListKeptItems(const AQPPlayerState& dead)
{
	const FInventoryToRespawnWith& kept = dead.mInventoryToRespawnWith;
	TArray<FInventoryStack> stacks = kept.mInventoryStacks;
	stacks.Append(kept.mCentralStoragePendingInventoryStacks);
	for (const auto& [slot, worn] : kept.mEquipmentPairs)
	{
		stacks.Append(worn.mArrayOfInventoryStacks);
	}
	stacks.RemoveAll([](const FInventoryStack& stack) { return !stack.HasItems(); });
	return stacks;
}

/** Puts the items for the player's next character into a crate. Called when this player state has no owner any more. */
static void DropKeptItems(AQPPlayerState& dead, const FVector& place)
{
	const TArray<FInventoryStack> stacks = ListKeptItems(dead);
	dead.mInventoryToRespawnWith = FInventoryToRespawnWith();
	if (!stacks.IsEmpty())
	{
		AQPCrate* crate;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(dead.GetWorld(), stacks, place, {}, crate, EQPCrateType::CT_DeathCrate);
	}
}

/** Puts everything that the character carries into a crate and removes the character. This does not count as a death. */
static void UnpackBody(AQPCharacterPlayer& body)
{
	if (body.IsDrivingVehicle())
	{
		body.GetDrivenVehicle()->DriverLeave();
	}
	body.SpawnDeathCrate(EPlayerKeepInventoryMode::Keep_Nothing, body.GetInventory());
	if (!body.HasActorBegunPlay())
	{
		// Usually, EndPlay destroys this equipment. It is not called for a loaded character that has not begun to play.
		for (AActor* const own : TArray<AActor*>{
				 body.GetResourceScanner(), body.GetActiveResourceMiner(), body.GetBuildGun(), body.GetFoliagePickup()})
		{
			if (IsValid(own))
			{
				own->Destroy();
			}
		}
	}
	body.Destroy();
}

/** Returns true if the state has no owner, no living character, and no items that a player could get back. */
static bool IsNobodys(const APlayerState* state)
{
	const AQPPlayerState* const player = Cast<AQPPlayerState>(state);
	return player && !player->GetUniqueId().IsValid() && player->GetClientIdentity().IsEmpty() &&
		   player->GetOwnerIdentities().IsEmpty() && !FindLivingBody(player) && ListKeptItems(*player).IsEmpty();
}

void AQPGameMode::ForgetNobodysStates()
{
	for (const TObjectPtr<APlayerState>& state : TArray<TObjectPtr<APlayerState>>(InactivePlayerArray))
	{
		const bool isNobodys = IsValid(state.Get()) && IsNobodys(state);
		if (isNobodys || !IsValid(state.Get()))
		{
			InactivePlayerArray.Remove(state);
		}
		if (isNobodys)
		{
			state->Destroy();
		}
	}
}

bool AQPGameMode::FindInactivePlayer(APlayerController* controller)
{
	check(controller && controller->PlayerState);
	if (MustSpectate(controller))
	{
		return false;
	}
	ForgetNobodysStates();
	const TArray<TObjectPtr<APlayerState>> left = InactivePlayerArray;
	const FString name = controller->PlayerState->GetPlayerName();
	const FBelongings found = FindBelongings({.Identity = Describe(controller->PlayerState).Identity,
												 .Login = controller->PlayerState->GetUniqueId(),
												 .Name = name,
												 .IsHost = controller->IsLocalController()},
		DescribeAll(left), mAllowPossessAny);
	const bool isBack = found.Index != INDEX_NONE;
	UE_CLOG(found.IsAnybodys, LogGame, Log, TEXT("AllowPossessAny taking over first inactive state (%s) for player state (%s) "),
		*left[found.Index]->GetName(), *controller->PlayerState->GetName());
	UE_CLOG(found.IsByName, LogGame, Display,
		TEXT("%s gets back the character and belongings of the player with this name. Only the name was checked."), *name);
	if (isBack)
	{
		GiveBackPlayerState(controller, left[found.Index]);
	}
	else if (found.IsNameBorrowed)
	{
		UE_LOG(LogGame, Display,
			TEXT("%s joins from another computer than before and gets a new character. The old one stays reserved for the old "
				 "computer."),
			*name);
	}
	AQPPlayerController* const guest = controller->IsLocalController() ? nullptr : Cast<AQPPlayerController>(controller);
	if (guest && !isBack && mAllowPossessAny && !left.IsEmpty())
	{
		AQPChatManager::TellNewPlayer(
			guest, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/BeginsAnew")).ToString());
	}
	for (const int32 index : found.Others)
	{
		AQPPlayerState* const other = CastChecked<AQPPlayerState>(left[index].Get());
		UE_LOG(LogGame, Log,
			TEXT("Substracting identity of player known as (%s) from player state with last known name of (%s)."), *name,
			*other->GetPlayerName());
		other->SetClientIdentity(FQPClientIdentityHelpers::Subtract(other->GetClientIdentity(), found.Identity));
		other->SetUniqueId(FUniqueNetIdRepl());
		if (!other->GetClientIdentity().IsEmpty())
		{
			continue;
		}
		// Only the joining player could still use this player state, but now has another one. Drops the items in crates.
		other->SetOwnerIdentities({});
		if (AQPCharacterPlayer* const body = FindLivingBody(other))
		{
			UnpackBody(*body);
		}
		const AActor* const own = FindLivingBody(controller->PlayerState);
		const AActor* const place = own ? own : ChoosePlayerStart(controller);
		DropKeptItems(*other, place ? place->GetActorLocation() : FVector::ZeroVector);
	}
	ForgetNobodysStates();
	if (AQPPlayerState* const player = controller->GetPlayerState<AQPPlayerState>())
	{
		player->SetClientIdentity(found.Identity);
		player->SetOwnerIdentities(found.Owners);
		player->SetHasBorrowedName(player->HasBorrowedName() || found.IsNameBorrowed);
	}
	return isBack;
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
