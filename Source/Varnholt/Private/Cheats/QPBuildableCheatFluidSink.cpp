#include "Cheats/QPBuildableCheatFluidSink.h"

#include "CheatFluidBuildings.h"
#include "Pipes/QPPipeConnectionComponent.h"

void AQPBuildableCheatFluidSink::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	for (const TCHAR* const name :
		{TEXT("mSinkRate"), TEXT("mIsEnabled"), TEXT("mMeasuredSinkRate"), TEXT("mMinimumContent"), TEXT("mMinimumPressure")})
	{
		out_properties.Emplace(StaticClass(), name);
	}
}

void AQPBuildableCheatFluidSink::BeginPlay()
{
	mInputConnection = CheatFluids::FindConnection(*this);
	Super::BeginPlay();
	CheatFluids::Join(*this, mFluidBox, mInputConnection);
}

void AQPBuildableCheatFluidSink::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	CheatFluids::Leave(*this, mInputConnection, reason);
}

void AQPBuildableCheatFluidSink::SetEnabled(bool isEnabled)
{
	mIsEnabled = isEnabled;
	MarkShownValueDirty(TEXT("mIsEnabled"));
}

void AQPBuildableCheatFluidSink::SetSinkRate(float sinkRate)
{
	mSinkRate = sinkRate;
	MarkShownValueDirty(TEXT("mSinkRate"));
}

void AQPBuildableCheatFluidSink::SetMinimumContent(float minimumContent)
{
	mMinimumContent = minimumContent;
	MarkShownValueDirty(TEXT("mMinimumContent"));
}

void AQPBuildableCheatFluidSink::SetMinimumPressure(float minimumPressure)
{
	mMinimumPressure = minimumPressure;
	MarkShownValueDirty(TEXT("mMinimumPressure"));
}

// Called on the worker threads of the factory tick, server only

void AQPBuildableCheatFluidSink::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (!mIsEnabled)
	{
		return;
	}
	float content = mFluidBox.Content;
	if (content > mMinimumContent && mFluidBox.Pressure > mMinimumPressure)
	{
		content = mSinkRate < CheatFluids::LeastRate ? 0.f : FMath::Max(content - mSinkRate * dt, 0.f);
	}
	CheatFluids::Measure(mMeasuredSinkRate, mFluidBox.Content - content, dt);
	MarkShownValueDirty(TEXT("mMeasuredSinkRate"));
	mFluidBox.Content = content;
}
