#include "Cheats/QPBuildableCheatFluidSpawner.h"

#include "CheatFluidBuildings.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"

void AQPBuildableCheatFluidSpawner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableCheatFluidSpawner, mResourceType, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPBuildableCheatFluidSpawner::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	for (const TCHAR* const name : {TEXT("mIsEnabled"), TEXT("mSpawnRate"), TEXT("mMeasuredSpawnRate"), TEXT("mPressure")})
	{
		out_properties.Emplace(StaticClass(), name);
	}
}

void AQPBuildableCheatFluidSpawner::BeginPlay()
{
	mOutputConnection = CheatFluids::FindConnection(*this);
	Super::BeginPlay();
	CheatFluids::Join(*this, mFluidBox, mOutputConnection);
}

void AQPBuildableCheatFluidSpawner::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	CheatFluids::Leave(*this, mOutputConnection, reason);
}

void AQPBuildableCheatFluidSpawner::SetEnabled(bool isEnabled)
{
	mIsEnabled = isEnabled;
	MarkShownValueDirty(TEXT("mIsEnabled"));
}

void AQPBuildableCheatFluidSpawner::SetSpawnRate(float spawnRate)
{
	mSpawnRate = spawnRate;
	MarkShownValueDirty(TEXT("mSpawnRate"));
}

void AQPBuildableCheatFluidSpawner::SetPressure(float pressure)
{
	mPressure = pressure;
	MarkShownValueDirty(TEXT("mPressure"));
}

void AQPBuildableCheatFluidSpawner::SetResourceType(TSubclassOf<UQPItemDescriptor> resourceType)
{
	if (!HasAuthority() || !mOutputConnection)
	{
		return;
	}
	AQPPipeSubsystem* const subsystem = AQPPipeSubsystem::Get(GetWorld());
	check(subsystem);
	const int32 network = mOutputConnection->GetPipeNetworkID();
	if (resourceType != mResourceType)
	{
		mResourceType = resourceType;
		MarkChanged(mResourceType);
		subsystem->FlushPipeNetwork(network);
	}
	if (mResourceType)
	{
		subsystem->TrySetNetworkFluidDescriptor(network, mResourceType);
	}
}

// Functions that the factory worker threads call (server only)

void AQPBuildableCheatFluidSpawner::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	mFluidBox.AddedPressure = mPressure;
}

void AQPBuildableCheatFluidSpawner::Factory_TickProducing(float dt)
{
	if (!mIsEnabled || !mResourceType || !mOutputConnection || mOutputConnection->GetFluidDescriptor() != mResourceType)
	{
		return;
	}
	const float capacity = (1.f + mFluidBox.MaxOverfillPct) * mFluidBox.MaxContent;
	const float content =
		mSpawnRate < CheatFluids::LeastRate ? capacity : FMath::Min(mFluidBox.Content + mSpawnRate * dt, capacity);
	CheatFluids::Measure(mMeasuredSpawnRate, content - mFluidBox.Content, dt);
	MarkShownValueDirty(TEXT("mMeasuredSpawnRate"));
	mFluidBox.Content = content;
}
