#include "Machines/QPBuildableManufacturerVariablePower.h"

#include "Curves/CurveFloat.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"

static constexpr float LowestDraw = 0.1f;

AQPBuildableManufacturerVariablePower::AQPBuildableManufacturerVariablePower(const FObjectInitializer& initializer)
	: Super(initializer)
{
	mPowerConsumption = LowestDraw;
}

void AQPBuildableManufacturerVariablePower::BeginPlay()
{
	Super::BeginPlay();
	UpdatePowerConsumptionLimits();
	if (IsProducing())
	{
		UpdateVariablePowerConsumption();
	}
}

float AQPBuildableManufacturerVariablePower::ApplyRecipePowerModifications(float consumption) const
{
	return mCachedRecipe ? consumption * mCachedRecipe->GetPowerConsumptionFactor() + mCachedRecipe->GetPowerConsumptionConstant()
						 : consumption;
}

void AQPBuildableManufacturerVariablePower::UpdatePowerConsumptionLimits()
{
	float lowest = 0;
	float highest = 0;
	if (mPowerConsumptionCurve)
	{
		mPowerConsumptionCurve->GetValueRange(lowest, highest);
	}
	mLowestDraw = ApplyRecipePowerModifications(lowest);
	mHighestDraw = ApplyRecipePowerModifications(highest);
	TellHighestPower();
}

void AQPBuildableManufacturerVariablePower::UpdateVariablePowerConsumption()
{
	if (mPowerConsumptionCurve)
	{
		mCurrentVariableConsumption =
			FMath::Max(ApplyRecipePowerModifications(mPowerConsumptionCurve->GetFloatValue(GetProductionProgress())), LowestDraw);
		if (mPowerInfo)
		{
			mPowerInfo->SetTargetConsumption(FMath::Max(GetIdlePowerConsumption(), mCurrentVariableConsumption * GetScale()));
		}
	}
}

void AQPBuildableManufacturerVariablePower::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority() && IsProducing())
	{
		UpdateVariablePowerConsumption();
	}
}

void AQPBuildableManufacturerVariablePower::Factory_StartProducing()
{
	Super::Factory_StartProducing();
	UpdateVariablePowerConsumption();
}

void AQPBuildableManufacturerVariablePower::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	UpdateVariablePowerConsumption();
}

void AQPBuildableManufacturerVariablePower::OnRep_IsProducing()
{
	if (IsProducing())
	{
		UpdateVariablePowerConsumption();
	}
}

void AQPBuildableManufacturerVariablePower::OnRep_CurrentRecipe()
{
	Super::OnRep_CurrentRecipe();
	UpdatePowerConsumptionLimits();
}
