#include "Pipes/QPBuildablePipeline.h"

#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPHologram.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"

AQPBuildablePipeline::AQPBuildablePipeline()
{
	mConnection0 = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("PipelineConnection0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("PipelineConnection1"));
	mConnection1->SetupAttachment(RootComponent);
	mFactoryTickFunction.bCanEverTick = true;
	mSwatchGroup = UQPSwatchGroup_Pipeline::StaticClass();
	// A few updates per second are enough for the pipe's flow gauge, because it moves slowly.
	NetUpdateFrequency = 4;
}

void AQPBuildablePipeline::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePipeline, mIndicatorData, FDoRepLifetimeParams{.bIsPushBased = true});
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePipeline, mFlowIndicator, FDoRepLifetimeParams{.bIsPushBased = true});
}

// Lifecycle

void AQPBuildablePipeline::BeginPlay()
{
	Super::BeginPlay();
	SetUpFluidBox();
	if (HasAuthority())
	{
		AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
		if (pipes && !GetBlueprintDesigner())
		{
			pipes->RegisterFluidIntegrant(this);
		}
		SetUpFlowIndicator();
	}
	mIgnoreActorsForIndicator.Empty();
}

void AQPBuildablePipeline::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(this);
	}
}

void AQPBuildablePipeline::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	if (mFlowIndicator)
	{
		out_childDismantleActors.Add(mFlowIndicator);
	}
}

void AQPBuildablePipeline::PreUpgrade_Implementation()
{
	Super::PreUpgrade_Implementation();
	SetActorEnableCollision(false);
}

void AQPBuildablePipeline::Upgrade_Implementation(AActor* newActor)
{
	Super::Upgrade_Implementation(newActor);
	if (AQPBuildablePipeline* const pipeline = Cast<AQPBuildablePipeline>(newActor))
	{
		pipeline->TakeFluidFrom(this);
	}
}

// Fluid

UQPPipeConnectionComponent* AQPBuildablePipeline::GetPipeConnection0() const
{
	return static_cast<UQPPipeConnectionComponent*>(mConnection0.Get());
}

UQPPipeConnectionComponent* AQPBuildablePipeline::GetPipeConnection1() const
{
	return static_cast<UQPPipeConnectionComponent*>(mConnection1.Get());
}

TSubclassOf<UQPPipeConnectionComponentBase> AQPBuildablePipeline::GetConnectionType_Implementation()
{
	return UQPPipeConnectionComponent::StaticClass();
}

TSubclassOf<UQPItemDescriptor> AQPBuildablePipeline::GetFluidDescriptor() const
{
	return GetPipeConnection0()->GetFluidDescriptor();
}

void AQPBuildablePipeline::SetUpFluidBox()
{
	const FVector begin = mConnection0->GetComponentLocation();
	const FVector end = mConnection1->GetComponentLocation();
	mFluidBox.SetUpAsPipe(begin, end, mRadius);
	mFluidBox.FlowLimit = mFlowLimit;
	const float radius = mRadius * 0.01f;
	mFluidBox.MaxContent =
		FMath::Max(float(FVector::Dist(begin, end)) * 0.01f * UE_PI * radius * radius, FFluidBox::MINIMUM_VOLUME);
}

void AQPBuildablePipeline::TakeFluidFrom(AQPBuildablePipeline* other, float share)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	const TSubclassOf<UQPItemDescriptor> fluid = other->GetFluidDescriptor();
	const AQPPipeNetwork* const network = pipes ? pipes->FindPipeNetwork(GetPipeConnection0()->GetPipeNetworkID()) : nullptr;
	if (network && network->GetFluidDescriptor() && network->GetFluidDescriptor() != fluid)
	{
		return;
	}
	const float taken = (other->mFluidBox.Content + other->mFluidBox.ContentBelowPrecision) * share;
	mFluidBox.AddContent(taken);
	other->mFluidBox.AddContent(-taken);
	// Sets the fluid of this pipe's network if the network has none.
	if (network && !network->GetFluidDescriptor() && fluid)
	{
		pipes->TrySetNetworkFluidDescriptor(network->GetPipeNetworkID(), fluid);
	}
}

void AQPBuildablePipeline::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	FQuantizedPipelineIndicatorData shown;
	shown.SetFlowPct(mFluidBox.FlowThrough / mFluidBox.FlowLimit);
	shown.SetContentPct(mFluidBox.GetFillFraction());
	if (shown != mIndicatorData)
	{
		mIndicatorData = shown;
		MarkChanged(mIndicatorData);
	}
}

void AQPBuildablePipeline::GetRawValues(float& out_flowPct, float& out_contentPct) const
{
	out_flowPct = mIndicatorData.GetFlowPct();
	out_contentPct = mIndicatorData.GetContentPct();
}

void AQPBuildablePipeline::SmoothValues(float& inout_flowPct, float& inout_contentPct, float dt) const
{
	const float share = FMath::Min(dt * 0.5f, 1.f);
	inout_flowPct = FMath::Lerp(inout_flowPct, mIndicatorData.GetFlowPct(), share);
	inout_contentPct = FMath::Lerp(inout_contentPct, mIndicatorData.GetContentPct(), share);
}

// Gauge

void AQPBuildablePipeline::AddIgnoredActorForIndicator(AActor* actor)
{
	mIgnoreActorsForIndicator.Add(actor);
	if (const AQPBuildablePipeline* const pipeline = Cast<AQPBuildablePipeline>(actor))
	{
		mIgnoreActorsForIndicator.Add(pipeline->mFlowIndicator.Get());
	}
}

void AQPBuildablePipeline::SetUpFlowIndicator()
{
	FTransform place;
	if (mFlowIndicatorClass && !mFlowIndicator && GetLength() > mFlowIndicatorMinimumPipeLength &&
		FindBestIndicatorPlacement(place))
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		mFlowIndicator = GetWorld()->SpawnActor<AQPBuildablePipelineFlowIndicator>(mFlowIndicatorClass, place, parameters);
		check(mFlowIndicator);
		mFlowIndicator->SetCustomizationData_Native(GetCustomizationData_Native(), true);
		MarkChanged(mFlowIndicator);
	}
	else if (mFlowIndicator)
	{
		// Saves do not contain the gauge's reference to its pipe, so it is set again after loading.
		mFlowIndicator->SetPipeline(this);
	}
}

bool AQPBuildablePipeline::FindBestIndicatorPlacement(FTransform& out_transform) const
{
	constexpr float HalfLength = 147.5f;
	constexpr float Step = 100;
	const auto getDirection = [this](float offset)
	{
		FVector location;
		FVector direction;
		GetLocationAndDirectionAtOffset(offset, location, direction);
		return direction;
	};
	const auto getAngle = [](const FVector& first, const FVector& second)
	{ return FMath::RadiansToDegrees(FMath::Acos(FMath::Clamp(first | second, -1., 1.))); };

	// Searches for a straight place for the flow indicator, from the middle of the pipe towards both ends.
	const float middle = GetLength() / 2;
	const int32 numSteps = FMath::FloorToInt((middle - 275) / Step);
	for (int32 step = 0; step <= numSteps; ++step)
	{
		const auto getBend = [&](float offset)
		{ return getAngle(getDirection(offset - HalfLength), getDirection(offset + HalfLength)); };
		const float before = middle - float(step) * Step;
		const float after = middle + float(step) * Step;
		const double bendBefore = getBend(before);
		const double bendAfter = getBend(after);
		const float offset = bendAfter < bendBefore ? after : before;
		if (FMath::Min(bendBefore, bendAfter) >= mMaxIndicatorTurnAngle)
		{
			continue;
		}
		const FVector direction = getDirection(offset);
		if (getAngle(getDirection(offset - HalfLength), direction) < mMaxIndicatorTurnAngle / 2 &&
			getAngle(direction, getDirection(offset + HalfLength)) < mMaxIndicatorTurnAngle / 2 &&
			IsFreeForIndicator(
				mSplineComponent->GetLocationAtDistanceAlongSpline(offset - HalfLength, ESplineCoordinateSpace::World),
				mSplineComponent->GetLocationAtDistanceAlongSpline(offset + HalfLength, ESplineCoordinateSpace::World)))
		{
			out_transform = mSplineComponent->GetTransformAtDistanceAlongSpline(offset, ESplineCoordinateSpace::World);
			return true;
		}
	}
	return false;
}

bool AQPBuildablePipeline::IsFreeForIndicator(const FVector& from, const FVector& to) const
{
	constexpr double Radius = 75;
	const FVector halfExtent(FVector::Dist(from, to) / 2 + Radius, Radius, Radius);
	const TArray<AActor*> actors =
		FindActorsWithClearance(GetWorld(), (from + to) / 2, (to - from).ToOrientationQuat(), halfExtent);
	return !actors.ContainsByPredicate([this](const AActor* actor)
		{ return actor != this && !mIgnoreActorsForIndicator.Contains(actor) && !actor->IsA<AQPHologram>(); });
}

void AQPBuildablePipeline::SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride)
{
	Super::SetCustomizationData_Native(customizationData, fullOverride);
	if (IsValid(mFlowIndicator.Get()))
	{
		mFlowIndicator->SetCustomizationData_Native(customizationData, fullOverride);
	}
}

void AQPBuildablePipeline::ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData)
{
	Super::ApplyCustomizationData_Native(customizationData);
	if (IsValid(mFlowIndicator.Get()))
	{
		mFlowIndicator->ApplyCustomizationData_Native(customizationData);
	}
}

void AQPBuildablePipeline::StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid)
{
	Super::StartIsAimedAtForColor_Implementation(byCharacter, isValid);
	if (IsValid(mFlowIndicator.Get()))
	{
		Execute_StartIsAimedAtForColor(mFlowIndicator, byCharacter, isValid);
	}
}

void AQPBuildablePipeline::StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter)
{
	Super::StopIsAimedAtForColor_Implementation(byCharacter);
	if (IsValid(mFlowIndicator.Get()))
	{
		Execute_StopIsAimedAtForColor(mFlowIndicator, byCharacter);
	}
}
