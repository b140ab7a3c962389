#include "PlayActors.h"

#include "Engine/NetDriver.h"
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
	DOREPLIFETIME_CONDITION(APlayActor, Sum, COND_InitialOnly);
}
