#include "LifeActors.h"

#include "Engine/Level.h"
#include "Engine/World.h"

#include <gtest/gtest.h>

TArray<FString>& GetEvents()
{
	static TArray<FString> events;
	return events;
}

void RecordEvent(const UObject* object, const TCHAR* event)
{
	if (!object->IsTemplate())
	{
		GetEvents().Add(object->GetName() + '.' + event);
	}
}

ALifeActor::ALifeActor(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	RootComponent = CreateDefaultSubobject<ULifeComponent>(TEXT("Part"));
}

void ALifeActor::PostActorCreated()
{
	Super::PostActorCreated();
	RecordEvent(this, TEXT("PostActorCreated"));
}

void ALifeActor::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	RecordEvent(this, TEXT("OnConstruction"));
}

void ALifeActor::PreInitializeComponents()
{
	RecordEvent(this, TEXT("PreInitializeComponents"));
	Super::PreInitializeComponents();
}

void ALifeActor::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	RecordEvent(this, TEXT("PostInitializeComponents"));
}

void ALifeActor::BeginPlay()
{
	if (BeforeBegun)
	{
		BeforeBegun();
	}
	Super::BeginPlay();
	RecordEvent(this, TEXT("BeginPlay"));
	if (WhenBegun)
	{
		WhenBegun();
	}
}

void ALifeActor::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	++NumTicks;
	LastDelta = deltaSeconds;
	if (WhenTicked)
	{
		WhenTicked();
	}
}

void ALifeActor::EndPlay(const EEndPlayReason::Type reason)
{
	static const TCHAR* const names[] = {TEXT("EndPlay(Destroyed)"), TEXT("EndPlay(LevelTransition)"),
		TEXT("EndPlay(EndPlayInEditor)"), TEXT("EndPlay(RemovedFromWorld)"), TEXT("EndPlay(Quit)")};
	RecordEvent(this, names[reason]);
	if (WhenEnded)
	{
		WhenEnded();
	}
	Super::EndPlay(reason);
}

void ALifeActor::Destroyed()
{
	RecordEvent(this, TEXT("Destroyed"));
	Super::Destroyed();
}

void ALifeActor::HandleDestroyed(AActor* actor)
{
	RecordEvent(actor, IsValid(actor) ? TEXT("OnDestroyed") : TEXT("OnDestroyed too late"));
}

ULifeComponent::ULifeComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	bWantsInitializeComponent = true;
	PrimaryComponentTick.bCanEverTick = true;
}

void ULifeComponent::OnRegister()
{
	Super::OnRegister();
	RecordEvent(this, TEXT("OnRegister"));
}

void ULifeComponent::OnUnregister()
{
	RecordEvent(this, TEXT("OnUnregister"));
	Super::OnUnregister();
}

void ULifeComponent::InitializeComponent()
{
	Super::InitializeComponent();
	RecordEvent(this, TEXT("InitializeComponent"));
}

void ULifeComponent::BeginPlay()
{
	Super::BeginPlay();
	RecordEvent(this, TEXT("BeginPlay"));
}

void ULifeComponent::EndPlay(const EEndPlayReason::Type reason)
{
	RecordEvent(this, TEXT("EndPlay"));
	Super::EndPlay(reason);
}

void ULifeComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	Super::OnComponentDestroyed(destroyingHierarchy);
	RecordEvent(this, TEXT("OnComponentDestroyed"));
}

void ULifeComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (WhenTicked)
	{
		WhenTicked();
	}
}

AScaledActor::AScaledActor(const FObjectInitializer& initializer) : Super(initializer)
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetRelativeScale3D(FVector(2));
}

void ALifeWorldSettings::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	RecordEvent(this, TEXT("PreInitializeComponents"));
	if (GetLevel()->IsPersistentLevel())
	{
		FActorSpawnParameters parameters;
		parameters.Name = TEXT("Subsystem");
		GetWorld()->SpawnActor<ALifeActor>(parameters);
	}
}

void ALifeWorldSettings::NotifyBeginPlay()
{
	RecordEvent(this, GetWorld()->HasBegunPlay() ? TEXT("NotifyBeginPlay again") : TEXT("NotifyBeginPlay"));
	Super::NotifyBeginPlay();
}

void ALifeGameMode::InitGame(const FString& mapName, const FString& options, FString& errorMessage)
{
	Super::InitGame(mapName, options, errorMessage);
	GetEvents().Add(FString::Printf(TEXT("GameMode.InitGame(%s, %s)"), *mapName, *options));
}

void ALifeGameMode::InitGameState()
{
	Super::InitGameState();
	GetEvents().Add(TEXT("GameMode.InitGameState"));
	GetWorld()->BlockTillLevelStreamingCompleted();
	FActorSpawnParameters parameters;
	parameters.Name = TEXT("FromSave");
	EXPECT_TRUE(GetWorld()->SpawnActor<ALifeActor>(parameters)->IsActorInitialized());
}

void ALifeGameMode::StartPlay()
{
	GetEvents().Add(TEXT("GameMode.StartPlay"));
	Super::StartPlay();
}
