#include "Player/QPPlayerControllerBase.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "Framework/QPSubsystemClasses.h"
#include "GameFramework/Character.h"
#include "GameFramework/GameModeBase.h"
#include "Net/Replication.h"
#include "Online/QPAdminInterface.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"

void AQPPlayerControllerBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPPlayerControllerBase, mAdminInterface, COND_OwnerOnly);
}

// Administration.

static AQPPlayerState* FindAdmin(const AQPPlayerControllerBase* controller)
{
	AQPPlayerState* const player = controller->GetPlayerState<AQPPlayerState>();
	return player && player->IsServerAdmin() ? player : nullptr;
}

void AQPPlayerControllerBase::Admin(const FString& command)
{
	if (FindAdmin(this))
	{
		Server_Admin(command);
	}
}

void AQPPlayerControllerBase::Server_Admin_Implementation(const FString& command)
{
	const AQPPlayerState* const admin = FindAdmin(this);
	if (!admin || !Player)
	{
		return;
	}
	UE_LOG(LogGame, Display, TEXT("Admin: %s: %s"), *admin->GetPlayerName(), *command);
	const FString output = ConsoleCommand(command, false);
	if (!output.IsEmpty())
	{
		UE_LOG(LogGame, Display, TEXT("Admin: %s [%s]: %s"), *admin->GetPlayerName(), *command, *output);
		ClientMessage(FString::Printf(TEXT("Server: %s"), *output));
	}
}

void AQPPlayerControllerBase::OnAdminRightsGranted()
{
	if (!HasAuthority())
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	UClass* const type = UQPSubsystemClasses::Get()->mAdminInterfaceClass.LoadSynchronous();
	mAdminInterface = Cast<AQPAdminInterface>(GetWorld()->SpawnActor(type, nullptr, nullptr, parameters));
	check(mAdminInterface);
	if (AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->SetIsServerAdmin(true);
	}
	AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
	if (gameMode && gameMode->AllowCheats(this))
	{
		AddCheats();
	}
}

void AQPPlayerControllerBase::OnAdminRightsRevoked()
{
	if (AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->SetIsServerAdmin(false);
	}
	if (mAdminInterface)
	{
		mAdminInterface->Destroy();
	}
	CheatManager = nullptr;
}

// The line to the server.

/** What a client may wish for, in bytes a second. */
static constexpr int32 MinNetSpeed = 1800;
static constexpr int32 MaxNetSpeed = 1000000;

void AQPPlayerControllerBase::Server_UpdateCappedBandwidth_Implementation(int32 cap)
{
	SetNetSpeed(FMath::Clamp(cap, MinNetSpeed, MaxNetSpeed));
}

void AQPPlayerControllerBase::Client_UpdateCappedBandwidth_Implementation(int32 cap)
{
	SetNetSpeed(cap);
}

// The player's body.

void AQPPlayerControllerBase::EnablePlayerInput(bool enable)
{
	if (enable != mPlayerInputEnabled)
	{
		mPlayerInputEnabled = enable;
		SetIgnoreMoveInput(!enable);
	}
}

void AQPPlayerControllerBase::ClientRestart_Implementation(APawn* NewPawn)
{
	Super::ClientRestart_Implementation(NewPawn);
	EnablePlayerInput(true);
}

void AQPPlayerControllerBase::OnControlledCharacterDied(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(false);
}

void AQPPlayerControllerBase::OnControlledCharacterRevived(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(true);
}

FString AQPPlayerControllerBase::GetPresenceString_Implementation() const
{
	FVector location;
	FRotator rotation;
	GetActorEyesViewPoint(location, rotation);
	const AQPProximitySubsystem* const proximity = AQPProximitySubsystem::GetProximitySubsystem(this);
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	const bool isNearBase =
		proximity && buildings && proximity->IsNearBase(location, 6500.f, buildings->GetNumFactoriesNeededForCloseCheck(), false);
	return isNearBase ? TEXT("Building a base") : TEXT("Exploring");
}
