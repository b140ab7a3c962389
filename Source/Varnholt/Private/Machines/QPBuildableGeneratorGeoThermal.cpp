#include "Machines/QPBuildableGeneratorGeoThermal.h"

#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "GameFramework/GameStateBase.h"
#include "Holograms/Structures/QPGeoThermalGeneratorHologram.h"
#include "Net/Replication.h"
#include "Power/QPPowerInfoComponent.h"
#include "Resources/QPResourceNodeGeyser.h"
#include "Resources/QPResourceSettings.h"
#include "VarnholtLog.h"

AQPBuildableGeneratorGeoThermal::AQPBuildableGeneratorGeoThermal(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPGeoThermalGeneratorHologram::StaticClass();
}

void AQPBuildableGeneratorGeoThermal::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorGeoThermal, mExtractableResource, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorGeoThermal, mPowerOutputCurve, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorGeoThermal, mMinPowerProduction, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorGeoThermal, mMaxPowerProduction, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableGeneratorGeoThermal, mVariablePowerProductionCycleOffset, COND_InitialOnly);
}

void AQPBuildableGeneratorGeoThermal::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	if (mVariablePowerProductionCycleOffset == 0)
	{
		mVariablePowerProductionCycleOffset = FMath::FRandRange(0.f, mVariablePowerProductionCycleLength);
	}
	if (IsValid(mExtractableResource.GetObject()))
	{
		OnExtractableResourceSet();
	}
}

// Geyser on which the generator stands

void AQPBuildableGeneratorGeoThermal::SetExtractableResource(
	const TScriptInterface<IQPExtractableResourceInterface>& extractableInterface)
{
	check(IsValid(extractableInterface.GetObject()));
	check(extractableInterface->IsOccupied() == false);
	mExtractableResource = extractableInterface;
	OnExtractableResourceSet();
}

void AQPBuildableGeneratorGeoThermal::OnExtractableResourceSet()
{
	if (mExtractableResource->CanBecomeOccupied())
	{
		mExtractableResource->SetIsOccupied(true);
	}
	const AQPResourceNodeGeyser* const geyser = Cast<AQPResourceNodeGeyser>(mExtractableResource.GetObject());
	if (!geyser)
	{
		return;
	}
	const EResourcePurity purity = geyser->GetResoucePurity();
	const TSoftObjectPtr<UCurveFloat>* const curve = UQPResourceSettings::Get()->mGeyserPowerOutputCurves.Find(purity);
	mPowerOutputCurve = curve ? curve->LoadSynchronous() : nullptr;
	if (!mPowerOutputCurve)
	{
		UE_LOG(LogFactory, Error,
			TEXT("%s: No valid power-output curve. Probably because no valid curve has been set for purity %s"), *GetFullName(),
			*StaticEnum<EResourcePurity>()->GetNameStringByValue(int64(purity)));
		return;
	}
	float lowest = 0;
	float highest = 0;
	mPowerOutputCurve->GetValueRange(lowest, highest);
	mMinPowerProduction = CalculatePowerProduction(lowest);
	mMaxPowerProduction = CalculatePowerProduction(highest);
}

void AQPBuildableGeneratorGeoThermal::Destroyed()
{
	if (HasAuthority() && IsValid(mExtractableResource.GetObject()))
	{
		if (mExtractableResource->CanBecomeOccupied())
		{
			UE_CLOG(!mExtractableResource->IsOccupied(), LogGame, Warning,
				TEXT("Destroyed miner on resource node that wasn't occupied"));
			mExtractableResource->SetIsOccupied(false);
		}
		mExtractableResource = nullptr;
	}
	Super::Destroyed();
}

void AQPBuildableGeneratorGeoThermal::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (!IsValid(mExtractableResource.GetObject()))
	{
		mExtractableResource = mExtractResourceNode.Get();
		UE_CLOG(!mExtractResourceNode, LogFactory, Warning,
			TEXT("%s  : No specified extractable resource interface and could not be infer resource from node."), *GetFullName());
	}
	mExtractResourceNode = nullptr;
	if (AQPResourceNodeGeyser* const geyser = Cast<AQPResourceNodeGeyser>(mExtractableResource.GetObject()))
	{
		geyser->NotifyNodeOfGeoThermal(this);
	}
}

float AQPBuildableGeneratorGeoThermal::CalculateCurrentPowerProduction() const
{
	const AGameStateBase* const gameState = GetWorld() ? GetWorld()->GetGameState() : nullptr;
	if (!mPowerOutputCurve || !gameState || mVariablePowerProductionCycleLength <= 0)
	{
		return 0;
	}
	const double numCycles = (double(mVariablePowerProductionCycleOffset) + gameState->GetServerWorldTimeSeconds()) /
							 double(mVariablePowerProductionCycleLength);
	return CalculatePowerProduction(mPowerOutputCurve->GetFloatValue(float(FMath::Frac(numCycles))));
}

void AQPBuildableGeneratorGeoThermal::SetPowerProduction(float production)
{
	if (mPowerInfo)
	{
		mPowerProduction = production;
		mPowerInfo->SetBaseProduction(production);
	}
}

void AQPBuildableGeneratorGeoThermal::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority() && IsProducing())
	{
		UpdatePowerProduction();
	}
}

void AQPBuildableGeneratorGeoThermal::OnRep_IsProducing()
{
	Super::OnRep_IsProducing();
	SetPowerProduction(IsProducing() ? CalculateCurrentPowerProduction() : 0);
}
