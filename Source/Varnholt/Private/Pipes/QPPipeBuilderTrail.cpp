#include "Pipes/QPPipeBuilderTrail.h"

#include "Pipes/QPBuildablePipeline.h"

AQPPipeBuilderTrail::AQPPipeBuilderTrail()
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
}

void AQPPipeBuilderTrail::AddPipeline(AQPBuildablePipeline* pipeline)
{
	pipeline->SetBuildableHiddenInGame(true);
	mPipesToTraverse.Add(pipeline);
}

void AQPPipeBuilderTrail::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (IsValid(mCurrentPipeline.Get()) && mCurrentPipeline->IsPlayingBuildEffect())
	{
		return;
	}
	mCurrentPipeline = nullptr;
	if (!mPipesToTraverse.IsEmpty())
	{
		mCurrentPipeline = mPipesToTraverse[0];
		mPipesToTraverse.RemoveAt(0);
		PlayBuildEffect();
	}
}

void AQPPipeBuilderTrail::PlayBuildEffect()
{
	// The pipe may have been dismantled while it waited for its build effect.
	if (IsValid(mCurrentPipeline.Get()))
	{
		mCurrentPipeline->SetBuildableHiddenInGame(false);
		mCurrentPipeline->PlayBuildEffects(this);
		mCurrentPipeline->ExecutePlayBuildEffects();
	}
}

void AQPPipeBuilderTrail::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		for (AQPBuildablePipeline* const pipeline : mPipesToTraverse)
		{
			if (IsValid(pipeline))
			{
				pipeline->SetBuildableHiddenInGame(false);
			}
		}
	}
	Super::EndPlay(reason);
}
