#include "Player/QPPlayerState.h"

#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "LocalUserInfo.h"
#include "Misc/HexNumber.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Saving/SaveCustomVersion.h"
#include "SessionInformation.h"
#include "VarnholtLog.h"

AQPPlayerState::AQPPlayerState()
{
	NetUpdateFrequency = 10.f;
	mShoppingListComponent = CreateDefaultSubobject<UQPShoppingListComponent>(TEXT("ShoppingListComponent"));
}

void AQPPlayerState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION_NOTIFY(AQPPlayerState, mPlayerHotbars, COND_None, REPNOTIFY_Always);
	DOREPLIFETIME(AQPPlayerState, mCurrentHotbarIndex);
	DOREPLIFETIME(AQPPlayerState, mSlotNum);
	DOREPLIFETIME(AQPPlayerState, mPlayerColorData);
	DOREPLIFETIME(AQPPlayerState, mPlayerRules);
	DOREPLIFETIME(AQPPlayerState, mIsServerAdmin);
	DOREPLIFETIME_CONDITION(AQPPlayerState, mShoppingListComponent, COND_InitialOnly);
}

void AQPPlayerState::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	if (mPlayerHotbars.IsEmpty())
	{
		CreateDefaultHotbars();
	}
	else
	{
		mOnHotbarsAvailable.Broadcast();
	}
	StartForLocalPlayer();
}

void AQPPlayerState::OnReactivated()
{
	Super::OnReactivated();
	StartForLocalPlayer();
}

void AQPPlayerState::StartForLocalPlayer()
{
	if (!HasLocalNetOwner() || Exchange(mIsStartedForLocalPlayer, true))
	{
		return;
	}
	mShoppingListComponent->SetupInitialShoppingListObjectForClassEntries();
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
	target->mSlotNum = mSlotNum;
	target->mPlayerRules = mPlayerRules;
	target->mClientIdentityInfo = mClientIdentityInfo;
	target->mShoppingListComponent->CopyShoppingListComponent(mShoppingListComponent);
	// Kept items have one owner.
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

bool AQPPlayerState::IsInPlayerArray() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState && gameState->PlayerArray.Contains(this);
}

void AQPPlayerState::SetIsServerAdmin(bool isAdmin)
{
	if (HasAuthority() && isAdmin != mIsServerAdmin)
	{
		mIsServerAdmin = isAdmin;
		OnRep_IsServerAdmin();
	}
}

void AQPPlayerState::SetPlayerColorData(const FPlayerColorData& color)
{
	mPlayerColorData = color;
	OnRep_PlayerColorData();
}

void AQPPlayerState::Client_UpdatePublicTodoList_Implementation(const FString& newTodoList)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetPublicTodoList(newTodoList);
	}
	mOnPublicTodoListUpdated.Broadcast();
}

// The session that the online services know.

static USessionInformation* FindSession(const AQPPlayerState* player)
{
	UGameInstance* const game = player->GetGameInstance();
	UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	const ULocalUserInfo* const user = users ? users->GetUserInfoForLocalPlayer(game->GetFirstGamePlayer()) : nullptr;
	return user && player->GetUniqueId().IsV2() ? user->GetGameSession() : nullptr;
}

void AQPPlayerState::RegisterPlayerWithSession(bool wasFromInvite)
{
	USessionInformation* const session = GetNetMode() != NM_Standalone ? FindSession(this) : nullptr;
	if (session)
	{
		session->AddSessionMember(this);
	}
}

void AQPPlayerState::ClientInitialize(AController* controller)
{
	Super::ClientInitialize(controller);
	StartForLocalPlayer();
	if (GetNetMode() == NM_Client)
	{
		RegisterPlayerWithSession(false);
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

// Saving.

void AQPPlayerState::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FSaveCustomVersion::GUID);
	Super::Serialize(archive);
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
	mPlayerRules.HasInitialized = true;
	MigrateUniqueId();
	const UE::Online::FAccountId account = GetUniqueId().IsV2() ? GetUniqueId().GetV2() : UE::Online::FAccountId();
	if (account.IsValid() && mClientIdentityInfo.IsEmpty())
	{
		mClientIdentityInfo.AccountIds.Add(account.GetOnlineServicesType(), account);
	}
}

/** The bytes by which the service now knows an account of old; empty for a text that is none. */
static TArray<uint8> ConvertOldId(const FUniqueNetIdRepl& id, UE::Online::EOnlineServices& out_service)
{
	const FString text = id.ToString();
	TArray<uint8> bytes;
	if (id.GetType() == TEXT("STEAM"))
	{
		out_service = UE::Online::EOnlineServices::Steam;
		const uint64 number = FCString::Strtoui64(*text, nullptr, 10);
		if (number != 0)
		{
			bytes.Append(reinterpret_cast<const uint8*>(&number), sizeof(number));
		}
		return bytes;
	}
	// One account of 32 digits, or two with a sign between them.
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
			TEXT("Encountered unknown V1 unique player id of type %s. Cannot convert to V2 id so this player state will become "
				 "unreachable. The id will be preserved in it's current form."),
			*type.ToString());
		return;
	}
	const UE::Online::FAccountId account = UE::Online::FOnlineIdRegistryRegistry::Get().ToAccountId(service, bytes);
	if (account.IsValid())
	{
		SetUniqueId(FUniqueNetIdRepl(account));
	}
}
