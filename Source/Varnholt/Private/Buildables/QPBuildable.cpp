#include "Buildables/QPBuildable.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Components/SceneComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Environment/QPDecorationTemplate.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "UObject/Class.h"

AQPBuildable::AQPBuildable()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
	bReplicates = true;
	NetDormancy = DORM_Initial;
	NetCullDistanceSquared = 5.625e9f;
	PrimaryActorTick.bCanEverTick = false;
	PrimaryActorTick.bStartWithTickEnabled = false;
	mFactoryTickFunction.bCanEverTick = false;
	mFactoryTickFunction.SetTickFunctionEnable(false);

	const UFunction* const tick = GetClass()->FindFunctionByName(TEXT("Factory_ReceiveTick"));
	mImplementsFactoryReceiveTick = tick && tick->GetOuterUClass() != AQPBuildable::StaticClass();
}

void AQPBuildable::BeginPlay()
{
	mCachedBounds = GetComponentsBoundingBox(true);
	if (AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->AddBuildable(this);
	}
	if (mDecoratorClass)
	{
		RegisterWithBackgroundThread();
	}
	Super::BeginPlay();
}

void AQPBuildable::EndPlay(const EEndPlayReason::Type reason)
{
	UnregisterFromBackgroundThread();
	if (AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->RemoveBuildable(this);
	}
	Super::EndPlay(reason);
}

void AQPBuildable::RegisterWithBackgroundThread()
{
	if (!mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::RegisterActor(this);
		mIsRegisteredWithBackgroundThread = true;
	}
}

void AQPBuildable::UnregisterFromBackgroundThread()
{
	if (mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::RemoveHandles(mPoolHandles, GetActorLocation());
		mPoolHandles.Empty();
		mIsRegisteredWithBackgroundThread = false;
	}
}

void AQPBuildable::TickFactory(float dt, ELevelTick tickType)
{
	if (tickType != LEVELTICK_ViewportsOnly && IsValid(this) && GetWorld())
	{
		Factory_Tick(dt);
	}
}

void AQPBuildable::Factory_Tick(float dt)
{
	if (mImplementsFactoryReceiveTick)
	{
		Factory_ReceiveTick(dt);
	}
}

uint8 AQPBuildable::GetNumFactoryOuputConnections() const
{
	uint8 count = 0;
	ForEachComponent<UQPFactoryConnectionComponent>(false, [&count](const UQPFactoryConnectionComponent* connection)
		{ count += connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT; });
	return count;
}
