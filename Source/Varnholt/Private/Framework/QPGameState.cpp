#include "Framework/QPGameState.h"

#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameStateRemoteCallObject.h"
#include "Items/QPItemDescriptor.h"
#include "LocalUserInfo.h"
#include "Map/QPMapArea.h"
#include "Metrovane.h"
#include "Online/QPSessionGameSubsystem.h"
#include "Online/QPSessionInformationModel.h"
#include "OnlineUserInfo.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPGameState::AQPGameState() : mFreePlayerColors(UQPPlayerSettings::Get()->mPlayerColors) {}

AQPGameState* AQPGameState::Find(const UObject* worldContext)
{
	return Find(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

AQPGameState* AQPGameState::Find(const UWorld* world)
{
	return world && !world->bIsTearingDown ? world->GetGameState<AQPGameState>() : nullptr;
}

void AQPGameState::BeginPlay()
{
	Super::BeginPlay();
	CheckClientSubsystemsValid();
	SubmitNumPlayersTelemetry();
	SubmitCheatTelemetry();
	if (HasAuthority())
	{
		OnRep_CreativeModeEnabled();
		return;
	}
	if (AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		lightweight->NotifyGamestateReceived();
	}
	const UQPSessionGameSubsystem* const sessions = UGameInstance::GetSubsystem<UQPSessionGameSubsystem>(GetGameInstance());
	if (UQPSessionInformationModel* const session = sessions ? sessions->GetSessionInformationModel() : nullptr)
	{
		session->InitializeState(GetWorld()->GetFirstPlayerController(), this);
	}
}

void AQPGameState::HandleMatchHasStarted()
{
	GetWorld()->BlockTillLevelStreamingCompleted();
	Super::HandleMatchHasStarted();
}

// Players

void AQPGameState::AddPlayerState(APlayerState* playerState)
{
	Super::AddPlayerState(playerState);
	if (AQPPlayerState* const player = Cast<AQPPlayerState>(playerState); player && !player->IsInactive())
	{
		if (HasAuthority())
		{
			player->SetSlotNum(FindFreeSlot(player));
		}
		player->mOnColorDataUpdated.AddUniqueDynamic(this, &AQPGameState::OnPlayerStateSlotDataUpdated);
	}
	mOnNumPlayersChanged.Broadcast();
	if (HasActorBegunPlay())
	{
		SubmitNumPlayersTelemetry();
	}
}

void AQPGameState::RemovePlayerState(APlayerState* playerState)
{
	if (AQPPlayerState* const player = Cast<AQPPlayerState>(playerState))
	{
		player->mOnColorDataUpdated.RemoveDynamic(this, &AQPGameState::OnPlayerStateSlotDataUpdated);
	}
	Super::RemovePlayerState(playerState);
	mOnNumPlayersChanged.Broadcast();
	if (HasActorBegunPlay())
	{
		SubmitNumPlayersTelemetry();
	}
}

int32 AQPGameState::GetNumPlayers() const
{
	return PlayerArray.FilterByPredicate([](const APlayerState* player) { return player && !player->IsABot(); }).Num();
}

int32 AQPGameState::FindFreeSlot(const AQPPlayerState* playerState) const
{
	const auto isTaken = [&](int32 slot, const APlayerState* except)
	{
		return PlayerArray.ContainsByPredicate(
			[&](const APlayerState* other)
			{
				const AQPPlayerState* const player = Cast<AQPPlayerState>(other);
				return player && player != except && player->GetSlotNum() == slot;
			});
	};
	if (playerState->GetSlotNum() != INDEX_NONE && !isTaken(playerState->GetSlotNum(), playerState))
	{
		return playerState->GetSlotNum();
	}
	int32 slot = 0;
	while (isTaken(slot, nullptr))
	{
		++slot;
	}
	return slot;
}

void AQPGameState::OnPlayerStateSlotDataUpdated(AQPPlayerState* playerState)
{
	mOnPlayerStateSlotDataUpdated.Broadcast(playerState);
}

void AQPGameState::NotifyPlayerAdded(AQPCharacterPlayer* inPlayer)
{
	if (mTutorialIntroManager)
	{
		mTutorialIntroManager->AddPlayer(inPlayer);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("No story tutorial intro manager created when calling NotifyPlayerAdded"));
	}
	TryGiveStartingRecipes(inPlayer);
}

AQPPlayerState* AQPGameState::FindPlayerStateForOnlineUser(const UOnlineUserInfo* onlineUser) const
{
	TArray<UOnlineUserBackendLink*> links;
	if (onlineUser)
	{
		onlineUser->GetUserBackendLinks(links);
	}
	for (APlayerState* const player : PlayerArray)
	{
		const FUniqueNetIdRepl& id = player->GetUniqueId();
		const UE::Online::FAccountId account = id.IsV2() ? id.GetV2() : UE::Online::FAccountId();
		// Without this check, all players without an account would match each other.
		if (account.IsValid() &&
			links.ContainsByPredicate([&](const UOnlineUserBackendLink* link) { return link->GetAccountId() == account; }))
		{
			return Cast<AQPPlayerState>(player);
		}
	}
	return nullptr;
}

void AQPGameState::SubmitNumPlayersTelemetry() const
{
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateInteger(TEXT("num_players"), GetNumPlayers());
	}
}

void AQPGameState::SubmitCheatTelemetry() const
{
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateBoolean(TEXT("using_cheats"), mCheatNoCost || mCheatNoPower || mCheatNoFuel);
	}
}

// Progress of the players

void AQPGameState::AddUniqueVisistedMapArea(TSubclassOf<UQPMapArea> mapArea)
{
	if (HasAuthority() && !mVisitedMapAreas.Contains(mapArea))
	{
		mVisitedMapAreas.Add(mapArea);
		OnRep_MapAreaVisited();
	}
}

void AQPGameState::OnRep_MapAreaVisited()
{
	if (!mVisitedMapAreas.IsEmpty())
	{
		MapAreaVisistedDelegate.Broadcast(mVisitedMapAreas.Last());
	}
}

bool AQPGameState::IsItemEverPickedUp(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	return mPickedUpItems.Contains(itemClass);
}

void AQPGameState::ItemPickedUp(TSubclassOf<UQPItemDescriptor> itemClass)
{
	if (UQPItemDescriptor::RememberPickUp(itemClass) && !mPickedUpItems.Contains(itemClass))
	{
		mPickedUpItems.Add(itemClass);
		// Some research trees are unlocked when players pick up a certain item for the first time.
		if (mResearchManager)
		{
			mResearchManager->UpdateUnlockedResearchTrees();
		}
	}
}

void AQPGameState::AddTetrominoResult(const FMiniGameResult& result)
{
	FMiniGameResult* const known = mTetrominoLeaderBoard.FindByPredicate(
		[&](const FMiniGameResult& entry) { return entry.LevelName.Equals(result.LevelName, ESearchCase::CaseSensitive); });
	if (known && known->Points >= result.Points)
	{
		return;
	}
	(known ? *known : mTetrominoLeaderBoard.AddDefaulted_GetRef()) = result;
	OnRep_TetrominoLeaderBoard();
}

void AQPGameState::OnRep_TetrominoLeaderBoard()
{
	mOnTetrominoLeaderBoardUpdated.Broadcast();
}

void AQPGameState::SetHasInitalTradingPostLandAnimPlayed()
{
	mHasInitalTradingPostLandAnimPlayed |= HasAuthority();
}

// Session, and rules for the whole game

void AQPGameState::SetSessionName(const FString& name)
{
	mReplicatedSessionName = name;
	if (HasAuthority())
	{
		OnRep_SessionName();
	}
}

void AQPGameState::OnRep_SessionName()
{
	OnSessionNameChanged.Broadcast(mReplicatedSessionName);
}

int32 AQPGameState::GetTotalPlayDuration() const
{
	return int32(GetServerWorldTimeSeconds() + mPlayDurationWhenLoaded);
}

FDateTime AQPGameState::GetServerLocalDateTime() const
{
	if (!HasAuthority())
	{
		return FDateTime(mServerLocalDateTimeTicksAtInit) + FTimespan::FromSeconds(int32(GetServerWorldTimeSeconds()));
	}
	FDateTime date = FDateTime::Now();
	AQPEventSubsystem::GetOverridenEventDateTime(EEvents::EV_Christmas, date);
	return date;
}

void AQPGameState::Server_SetPublicTodoList(const FString& newTodoList)
{
	if (!HasAuthority())
	{
		return;
	}
	mPublicTodoList = newTodoList;
	mHasNewPublicTodoList = true;
	if (!GetWorldTimerManager().IsTimerActive(mPublicTodoListTimer))
	{
		SendPublicTodoList();
	}
}

void AQPGameState::SendPublicTodoList()
{
	// Limits how often players get the list. Otherwise, a client that changes a long list in each frame could fill slow connections.
	constexpr float SecondsBetween = 0.5f;
	if (!Exchange(mHasNewPublicTodoList, false))
	{
		return;
	}
	for (APlayerState* const player : PlayerArray)
	{
		if (AQPPlayerState* const recipient = Cast<AQPPlayerState>(player))
		{
			recipient->Client_UpdatePublicTodoList(mPublicTodoList);
		}
	}
	GetWorldTimerManager().SetTimer(mPublicTodoListTimer, this, &AQPGameState::SendPublicTodoList, SecondsBetween, false);
}

void AQPGameState::SetCheatNoCost(bool noCost)
{
	mCheatNoCost = noCost;
	SubmitCheatTelemetry();
}

void AQPGameState::SetCheatNoPower(bool noPower)
{
	mCheatNoPower = noPower;
	SubmitCheatTelemetry();
	OnRep_CheatNoPower();
}

void AQPGameState::OnRep_CheatNoPower()
{
	if (mGameRulesSubsystem)
	{
		mGameRulesSubsystem->PushGameRulesToAdvancedGameSettings();
	}
}

void AQPGameState::SetCheatNoFuel(bool noFuel)
{
	mCheatNoFuel = noFuel;
	SubmitCheatTelemetry();
}

void AQPGameState::SetCreativeModeEnabled()
{
	if (!HasAuthority())
	{
		if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPGameStateRemoteCallObject>(GetWorld()))
		{
			calls->Server_SetCreativeModeEnabled();
		}
	}
	else if (!mIsCreativeModeEnabled)
	{
		mIsCreativeModeEnabled = true;
		OnRep_CreativeModeEnabled();
	}
}

void AQPGameState::OnRep_CreativeModeEnabled()
{
	if (UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(GetGameInstance()))
	{
		users->SetAchievementsEnabled(!mIsCreativeModeEnabled);
	}
	mOnCreativeModeEnabledChanged.Broadcast(mIsCreativeModeEnabled);
}
