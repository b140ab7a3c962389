#include "FactoryTick/QPSignificanceServerManager.h"

#include "Engine/World.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "HAL/IConsoleManager.h"

static TAutoConsoleVariable<float> TickRate(
	TEXT("SigMan.server.tickrate"), 0.5f, TEXT("Tick frequency(sec)\n @NOTE Needs session restart to apply."));

void UQPSignificanceServerManager::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	mUpdateInterval = TickRate.GetValueOnGameThread();
}

void UQPSignificanceServerManager::Tick(float deltaTime)
{
	if (GetWorld()->GetNetMode() != NM_DedicatedServer)
	{
		return;
	}
	mTimeSinceUpdate += deltaTime;
	if (mTimeSinceUpdate > mUpdateInterval)
	{
		if (UQPSignificanceManager* const manager = UQPBlueprintFunctionLibrary::GetSignificanceManager(GetWorld()))
		{
			manager->Update({});
		}
		mTimeSinceUpdate = mUpdateInterval > 0.f ? FMath::Fmod(mTimeSinceUpdate, mUpdateInterval) : 0.f;
	}
}
