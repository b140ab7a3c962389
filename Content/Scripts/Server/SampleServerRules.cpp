#include "SampleServerRules.h"

#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Kismet/GameplayStatics.h"
#include "Logging/LogMacros.h"
#include "Player/QPPlayerController.h"
#include "SampleServer.h"
#include "SampleServerSession.h"
#include "TimerManager.h"

DEFINE_LOG_CATEGORY_STATIC(LogServer, Log, All);

namespace
{
	struct FSampleLogin : FDedicatedServerGameModeComponentPreLoginDataInterface
	{
		bool IsAdmin = false;
	};
}

bool USampleServerRules::PreLogin(UPlayer*, const FString& options, const FUniqueNetIdRepl& uniqueId, FString&,
	TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& out_data)
{
	FServerAdmins& admins = GetOwnerGameMode()->GetGameInstance()->GetSubsystem<USampleServer>()->GetAdmins();
	const TSharedPtr<FSampleLogin> login = MakeShared<FSampleLogin>();
	login->IsAdmin = admins.Include(
		FQPClientIdentityHelpers::Read(options, uniqueId), UGameplayStatics::ParseOption(options, TEXT("FormerLogin")));
	out_data = login;
	return true;
}

void USampleServerRules::PostLogin(
	APlayerController* newPlayer, const TSharedPtr<FDedicatedServerGameModeComponentPreLoginDataInterface>& data)
{
	if (AQPPlayerController* const player = Cast<AQPPlayerController>(newPlayer))
	{
		player->SetDSPrivilegeLevel(EPrivilegeLevel::Client);
	}
	if (static_cast<const FSampleLogin&>(*data).IsAdmin)
	{
		// Waits one frame, because the right is stored in the player state. The game mode may first replace this state with the one from
		// the player's earlier visit.
		GetWorld()->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(newPlayer,
			[newPlayer]
			{
				if (AQPGameSession* const session = AQPGameSession::Get(newPlayer->GetWorld()))
				{
					session->AddAdmin(newPlayer);
				}
			}));
	}
}

void USampleServerRules::NotifyInitGame(const FString&, const FString& options, FString&)
{
	// The other games are already in the log.
	const AQPGameMode& game = *GetOwnerGameMode();
	UE_CLOG(!game.GetLoadData().IsLoadingSave && !UGameplayStatics::HasOption(options, AQPGameMode::ContinueOption), LogServer,
		Display, TEXT("A new game starts: '%s'"), *game.GetSaveSessionName());
}

TSubclassOf<AQPGameSession> USampleServerRules::OverrideGameSessionClass(TSubclassOf<AQPGameSession>) const
{
	return ASampleServerSession::StaticClass();
}
