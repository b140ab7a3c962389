#include "Player/QPPlayerState.h"

#include "Character/QPCharacterPlayer.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "LocalUserInfo.h"
#include "Misc/HexNumber.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Progression/QPSchematic.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveCustomVersion.h"
#include "SessionInformation.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// Dead players can still change their settings. Otherwise, the server would refuse values that their menus already show.
QP_SERVER_CALLS(AQPPlayerState).EvenDead();

AQPPlayerState::AQPPlayerState()
{
	NetUpdateFrequency = 10.f;
	mShoppingListComponent = CreateDefaultSubobject<UQPShoppingListComponent>(TEXT("ShoppingListComponent"));
}

void AQPPlayerState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPlayerState, mSlotNum);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mPlayerHotbars, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME(AQPPlayerState, mPlayerColorData);
	DOREPLIFETIME(AQPPlayerState, mIsServerAdmin);
	DOREPLIFETIME(AQPPlayerState, mVisitedAreas);
	// Notifies even if the value stays the same, because TQPOwnChoice waits for the server's reply.
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mCurrentHotbarIndex, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mPlayerRules, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mPlayerCustomizationData, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mCustomColorData, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mPrivateTodoList, COND_OwnerOnly, REPNOTIFY_Always);

	DOREPLIFETIME_CONDITION(AQPPlayerState, mNewRecipes, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mNumArmSlots, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mPlayerSpecificSchematics, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mPlayedMessages, COND_OwnerOnly);

	// Sent only with the first update. Afterwards, the player's computer has the latest values, because the player changes them there.
	DOREPLIFETIME_CONDITION(AQPPlayerState, mBuildableSubCategoryDefaultMatDesc, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mMaterialSubCategoryDefaultMatDesc, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mShoppingListSettings, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mRememberedFirstTimeEquipmentClasses, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mOnlyShowAffordableRecipes, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mTakeFromInventoryBeforeCentralStorage, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mCentralStorageInventoryWidgetExpanded, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mCollapsedItemCategories, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mFilteredOutMapTypes, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mFilteredOutCompassTypes, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mCollapsedMapCategories, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mCollapsedCustomMapCategories, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mNumObservedInventorySlots, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mFavoriteShopSchematics, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mShoppingListComponent, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mOpenedWidgetsPersistent, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mCentralStoragePinnedItems, COND_InitialOnly);
}

void AQPPlayerState::BeginPlay()
{
	Super::BeginPlay();
	SetupPlayerRules();
	if (HasAuthority())
	{
		FetchImportantMessages();
		if (mPlayerHotbars.IsEmpty())
		{
			CreateDefaultHotbars();
		}
		else
		{
			mOnHotbarsAvailable.Broadcast();
		}
	}
	StartForLocalPlayer();
}

void AQPPlayerState::OnReactivated()
{
	Super::OnReactivated();
	// Removes the schematic of a checkmark that was bought for another player name. The player can then buy it again.
	mPlayerSpecificSchematics = mPlayerSpecificSchematics.FilterByPredicate(
		[this](const TSubclassOf<UQPSchematic>& schematic) { return IsPlayerSpecificSchematicPurchased(schematic); });
	StartForLocalPlayer();
}

void AQPPlayerState::PostNetInit()
{
	Super::PostNetInit();
	if (const AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		// Only now does a client know whether this player is a bot. Bots do not count as players.
		gameState->mOnNumPlayersChanged.Broadcast();
	}
}

void AQPPlayerState::StartForLocalPlayer()
{
	if (!HasLocalNetOwner() || Exchange(mIsStartedForLocalPlayer, true))
	{
		return;
	}
	SubscribeToPlayerRules();
	SetupPlayerSettings();
	mShoppingListComponent->SetupInitialShoppingListObjectForBlueprints();
	mShoppingListComponent->SetupInitialShoppingListObjectForClassEntries();
	ListenForSchematicPurchased();
}

void AQPPlayerState::WaitForAnswers()
{
	// Seconds to ignore the server's values after a player's change, because they may be older. Longer than most round trips.
	constexpr float patience = 1.f;
	GetWorldTimerManager().SetTimer(mAnswersTimer, this, &AQPPlayerState::TakeAnswers, patience);
}

void AQPPlayerState::TakeAnswers()
{
	if (mOwnHotbarIndex.Settle(mCurrentHotbarIndex))
	{
		UpdateActiveHotbarState();
	}
	if (mOwnRules.Settle(mPlayerRules))
	{
		PushPlayerRulesToAdvancedGameSettings();
	}
	if (mOwnLooks.Settle(mPlayerCustomizationData))
	{
		mOnPlayerCustomizationDataChanged.Broadcast(mPlayerCustomizationData);
	}
	mOwnPaint.Settle(mCustomColorData);
	mOwnNotes.Settle(mPrivateTodoList);
	FString sharedNotes = GetPublicTodoList();
	if (mOwnSharedNotes.Settle(sharedNotes))
	{
		Client_UpdatePublicTodoList_Implementation(sharedNotes);
	}
}

void AQPPlayerState::CopyProperties(APlayerState* playerState)
{
	Super::CopyProperties(playerState);
	AQPPlayerState* const target = Cast<AQPPlayerState>(playerState);
	if (!target)
	{
		return;
	}
	target->mOwnedPawn = mOwnedPawn;
	target->mHasReceivedInitialItems = mHasReceivedInitialItems;
	target->mCurrentHotbarIndex = mCurrentHotbarIndex;
	target->mBuildableSubCategoryDefaultMatDesc = mBuildableSubCategoryDefaultMatDesc;
	target->mMaterialSubCategoryDefaultMatDesc = mMaterialSubCategoryDefaultMatDesc;
	target->mSlotNum = mSlotNum;
	target->mNewRecipes = mNewRecipes;
	target->mVisitedAreas = mVisitedAreas;
	target->mCustomColorData = mCustomColorData;
	target->mShoppingListSettings = mShoppingListSettings;
	target->mPlayedMessages = mPlayedMessages;
	target->mRememberedFirstTimeEquipmentClasses = mRememberedFirstTimeEquipmentClasses;
	target->mNumArmSlots = mNumArmSlots;
	target->mOnlyShowAffordableRecipes = mOnlyShowAffordableRecipes;
	target->mTakeFromInventoryBeforeCentralStorage = mTakeFromInventoryBeforeCentralStorage;
	target->mCentralStorageInventoryWidgetExpanded = mCentralStorageInventoryWidgetExpanded;
	target->mCollapsedItemCategories = mCollapsedItemCategories;
	target->mFilteredOutMapTypes = mFilteredOutMapTypes;
	target->mFilteredOutCompassTypes = mFilteredOutCompassTypes;
	target->mCollapsedMapCategories = mCollapsedMapCategories;
	target->mCollapsedCustomMapCategories = mCollapsedCustomMapCategories;
	target->mFavoriteShopSchematics = mFavoriteShopSchematics;
	target->mNumObservedInventorySlots = mNumObservedInventorySlots;
	target->mPrivateTodoList = mPrivateTodoList;
	target->mOpenedWidgetsPersistent = mOpenedWidgetsPersistent;
	target->mPlayerRules = mPlayerRules;
	target->mPlayerSpecificSchematics = mPlayerSpecificSchematics;
	target->mShoppingListComponent->CopyShoppingListComponent(mShoppingListComponent);
	target->mCentralStoragePinnedItems = mCentralStoragePinnedItems;
	target->mPlayerCustomizationData = mPlayerCustomizationData;
	target->mClientIdentityInfo = mClientIdentityInfo;
	target->mOwnerIdentities = mOwnerIdentities;
	// Moves the items that the player keeps after a death. They must not be copied, because they must only exist once.
	target->mInventoryToRespawnWith = MoveTemp(mInventoryToRespawnWith);
	for (int32 index = 0; index < FMath::Min(mPlayerHotbars.Num(), target->mPlayerHotbars.Num()); ++index)
	{
		target->mPlayerHotbars[index]->CopyFromHotbar(mPlayerHotbars[index]);
	}
}

AQPPlayerController* AQPPlayerState::GetOwningController() const
{
	return Cast<AQPPlayerController>(GetPlayerController());
}

AQPHUD* AQPPlayerState::GetHUD() const
{
	const AQPPlayerController* const player = GetOwningController();
	return player ? player->GetHUD<AQPHUD>() : nullptr;
}

UQPGameUI* AQPPlayerState::GetGameUI() const
{
	const AQPHUD* const hud = GetHUD();
	return hud ? hud->GetGameUI() : nullptr;
}

bool AQPPlayerState::IsInPlayerArray() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState && gameState->PlayerArray.Contains(this);
}

void AQPPlayerState::SetOwnedPawn(APawn* pawn)
{
	mOwnedPawn = pawn;
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(pawn);
	if (character && mNumObservedInventorySlots == 0)
	{
		// The initial inventory slots do not count as new. Later slots do, until the player has seen them.
		mNumObservedInventorySlots = character->GetInventory()->GetSizeLinear();
	}
}

void AQPPlayerState::SetIsServerAdmin(bool isAdmin)
{
	if (HasAuthority() && isAdmin != mIsServerAdmin)
	{
		mIsServerAdmin = isAdmin;
		OnRep_IsServerAdmin();
	}
}

static USessionInformation* FindSession(const AQPPlayerState* player)
{
	UGameInstance* const game = player->GetGameInstance();
	UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	const ULocalUserInfo* const user = users ? users->GetUserInfoForLocalPlayer(game->GetFirstGamePlayer()) : nullptr;
	return user && player->GetUniqueId().IsV2() ? user->GetGameSession() : nullptr;
}

static void AddToSession(const AQPPlayerState* player)
{
	if (USessionInformation* const session = FindSession(player))
	{
		session->AddSessionMember(player);
	}
}

void AQPPlayerState::RegisterPlayerWithSession(bool wasFromInvite)
{
	// Clients register only their own player, in ClientInitialize.
	if (GetNetMode() == NM_DedicatedServer || GetNetMode() == NM_ListenServer)
	{
		AddToSession(this);
	}
}

void AQPPlayerState::ClientInitialize(AController* controller)
{
	Super::ClientInitialize(controller);
	StartForLocalPlayer();
	if (GetNetMode() == NM_Client)
	{
		AddToSession(this);
	}
}

void AQPPlayerState::UnregisterPlayerWithSession()
{
	USessionInformation* const session = GetNetMode() != NM_Standalone ? FindSession(this) : nullptr;
	if (session)
	{
		session->RemoveSessionMember(this);
	}
}

bool AQPPlayerState::ShouldSave_Implementation() const
{
	// Bots are not saved, because they only appear in cut scenes, and each cut scene creates its own bots.
	return !UQPSaveSystem::IsUsingBundledSaves() && !IsABot();
}

void AQPPlayerState::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FSaveCustomVersion::GUID);
	// The character of a dead player who left is not saved, so the reference to it is not saved either.
	APawn* const body = mOwnedPawn;
	const bool isBodyLeftOut = archive.IsSaveGame() && archive.IsSaving() && Cast<AQPCharacterPlayer>(body) &&
							   !IQPSaveInterface::Execute_ShouldSave(body);
	if (isBodyLeftOut)
	{
		mOwnedPawn = nullptr;
	}
	Super::Serialize(archive);
	if (isBodyLeftOut)
	{
		mOwnedPawn = body;
	}
	if (archive.IsSaveGame())
	{
		FUniqueNetIdRepl id = GetUniqueId();
		archive << id.Type << id.Service << id.ReplicationData;
		if (archive.IsLoading() && !archive.IsError())
		{
			SetUniqueId(id);
		}
	}
}

void AQPPlayerState::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	MigrateHotbars();
	if (const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(mOwnedPawn))
	{
		mNumObservedInventorySlots = FMath::Min(mNumObservedInventorySlots, character->GetInventory()->GetSizeLinear());
	}
	if (saveVersion < FSaveCustomVersion::ShoppingListInComponent)
	{
		mShoppingListComponent->MigrateShoppingList(GetAndClearShoppingListForMigration());
	}
	mPlayerRules.HasInitialized = true;
	MigrateUniqueId();
	const UE::Online::FAccountId account = GetUniqueId().IsV2() ? GetUniqueId().GetV2() : UE::Online::FAccountId();
	if (account.IsValid() && mClientIdentityInfo.IsEmpty())
	{
		mClientIdentityInfo.AccountIds.Add(account.GetOnlineServicesType(), account);
	}
}

/** Converts an old account ID to the bytes that the online service uses now. Empty if the ID is invalid. */
static TArray<uint8> ConvertOldId(const FUniqueNetIdRepl& id, UE::Online::EOnlineServices& out_service)
{
	const FString text = id.ToString();
	TArray<uint8> bytes;
	if (id.GetType() == TEXT("STEAM"))
	{
		out_service = UE::Online::EOnlineServices::Steam;
		const uint64 number = FCString::Strtoui64(*text, nullptr, 10);
		if (number != 0 && text == FString::Printf(TEXT("%llu"), number))
		{
			bytes.Append(reinterpret_cast<const uint8*>(&number), sizeof(number));
		}
		return bytes;
	}
	// The text contains one account ID with 32 digits, or two with a separator between them.
	constexpr int32 digits = 32;
	out_service = UE::Online::EOnlineServices::Epic;
	const bool isPair = text.Len() == 2 * digits + 1;
	bytes.Add(isPair ? 3 : 1);
	for (const FString& half : {text.Left(digits), isPair ? text.Right(digits) : FString()})
	{
		uint8 account[digits / 2];
		if (half.Len() == digits && HexToBytes(half, account) == digits / 2)
		{
			bytes.Append(account, digits / 2);
		}
	}
	return bytes.Num() == 1 + (isPair ? digits : digits / 2) ? bytes : TArray<uint8>();
}

void AQPPlayerState::MigrateUniqueId()
{
	if (!GetUniqueId().IsV1())
	{
		return;
	}
	const FName type = GetUniqueId().GetType();
	UE::Online::EOnlineServices service = UE::Online::EOnlineServices::Null;
	const bool isKnown = type == TEXT("STEAM") || type == TEXT("EOS") || type == TEXT("MCP");
	const TArray<uint8> bytes = isKnown ? ConvertOldId(GetUniqueId(), service) : TArray<uint8>();
	if (bytes.IsEmpty())
	{
		UE_LOG(LogGame, Error,
			TEXT("Encountered unknown V1 unique player id of type %s with value '%s'. Cannot convert to V2 id so this player "
				 "state will "
				 "become unreachable. The id will be preserved in it's current form."),
			*type.ToString(), *GetUniqueId().ToString());
		return;
	}
	const UE::Online::FAccountId account = UE::Online::FOnlineIdRegistryRegistry::Get().ToAccountId(service, bytes);
	if (account.IsValid())
	{
		SetUniqueId(FUniqueNetIdRepl(account));
	}
}
