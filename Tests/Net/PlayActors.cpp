#include "PlayActors.h"

#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "HAL/PlatformProcess.h"
#include "Kismet/GameplayStatics.h"
#include "Net/EncryptionKeyResponse.h"
#include "Net/Replication.h"

int32 UPlayPart::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	AActor* const actor = GetTypedOuter<AActor>();
	return actor ? actor->GetFunctionCallspace(function, stack) : int32(FunctionCallspace::Local);
}

bool UPlayPart::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	AActor* const actor = GetTypedOuter<AActor>();
	UNetDriver* const driver = actor->GetNetDriver();
	if (driver)
	{
		driver->ProcessRemoteFunction(actor, function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}

void UPlayPart::OnRep_Value()
{
	GetTypedOuter<APlayActor>()->Note(FString::Printf(TEXT("Part %d"), Value));
}

void UPlayPart::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UPlayPart, Value);
	DOREPLIFETIME(UPlayPart, Friend);
	DOREPLIFETIME_CONDITION(UPlayPart, Color, COND_InitialOnly);
}

TArray<FString>& GetNews()
{
	static TArray<FString> news;
	return news;
}

void APlayPlayer::ClientWasKicked_Implementation(const FText& reason)
{
	GetNews().Add(TEXT("Kicked: ") + reason.ToString());
}

APlayGameMode::APlayGameMode(const FObjectInitializer& initializer) : Super(initializer)
{
	PlayerControllerClass = APlayPlayer::StaticClass();
}

void APlayGameMode::PreLogin(const FString& options, const FString&, const FUniqueNetIdRepl&, FString& errorMessage)
{
	errorMessage = UGameplayStatics::ParseOption(options, TEXT("Name")) == TEXT("Mallory") ? TEXT("Not you") : TEXT("");
}

static FEncryptionKeyResponse FindKey(const FString& token)
{
	if (token != TEXT("Rose"))
	{
		return {EEncryptionResponse::InvalidToken, TEXT("No such key")};
	}
	return {EEncryptionResponse::Success, FString(), {.Key = {1, 2, 3}}};
}

void UPlayGame::ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate)
{
	Answers.Add([=] { delegate.ExecuteIfBound(FindKey(token)); });
}

void UPlayGame::ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate)
{
	const UPendingNetGame* const pending = Cast<UPendingNetGame>(delegate.GetUObject());
	delegate.ExecuteIfBound(FindKey(pending->URL.GetOption(TEXT("EncryptionToken="), TEXT(""))));
}

APlayActor::APlayActor(const FObjectInitializer& initializer) : Super(initializer)
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	bReplicates = true;
	bAlwaysRelevant = true;
}

void APlayActor::BeginPlay()
{
	Super::BeginPlay();
	Note(FString::Printf(TEXT("BeginPlay %d"), Value));
}

void APlayActor::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	Note(TEXT("EndPlay"));
}

UPlayPart* APlayActor::AddPart(UObject* outer)
{
	UPlayPart* const part = NewObject<UPlayPart>(outer ? outer : this);
	AddReplicatedSubObject(part);
	return part;
}

void APlayActor::ServerAsk_Implementation(int32 value)
{
	Note(FString::Printf(TEXT("Ask %d"), value));
	FPlatformProcess::Sleep(AnswerTime);
}

void APlayActor::ClientTell_Implementation(const FString& text, AActor* about)
{
	Note(FString::Printf(TEXT("Tell %s %d"), *text, about ? int32(about->GetActorLocation().X) : -1));
}

void APlayActor::AddToAll_Implementation(int32 value)
{
	Sum += value;
}

void APlayActor::OnRep_Value()
{
	Note(FString::Printf(TEXT("Value %d"), Value));
}

void APlayActor::OnRep_Target()
{
	Note(Target ? TEXT("Target") : TEXT("No target"));
}

void APlayActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(APlayActor, Value);
	DOREPLIFETIME(APlayActor, Target);
	DOREPLIFETIME(APlayActor, Part);
	DOREPLIFETIME(APlayActor, Numbers);
	DOREPLIFETIME(APlayActor, Label);
	DOREPLIFETIME_CONDITION(APlayActor, Sum, COND_InitialOnly);
}
