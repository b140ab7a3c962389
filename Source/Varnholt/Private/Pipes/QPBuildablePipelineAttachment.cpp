#include "Pipes/QPBuildablePipelineAttachment.h"

#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "VarnholtLog.h"

AQPBuildablePipelineAttachment::AQPBuildablePipelineAttachment(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(InventoryPotentialName))
{
	mHologramClass = AQPPipelineAttachmentHologram::StaticClass();
	mFactoryTickFunction.bCanEverTick = false;
	mAddToSignificanceManager = false;
	mHasInventoryPotential = false;
	mSwatchGroup = UQPSwatchGroup_Pipeline::StaticClass();
	NetDormancy = DORM_Awake;
}

void AQPBuildablePipelineAttachment::BeginPlay()
{
	GetComponents(mPipeConnections);
	mPipeConnections.Sort(
		[](const TObjectPtr<UQPPipeConnectionComponent>& first, const TObjectPtr<UQPPipeConnectionComponent>& second)
		{ return first->GetName().Compare(second->GetName(), ESearchCase::IgnoreCase) < 0; });
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	check(mPipeConnections.Num() > 0);
	if (mFluidBoxVolume < FFluidBox::MINIMUM_VOLUME)
	{
		UE_LOG(LogPipes, Warning,
			TEXT("%s fluid volume (%.2f m3) is below the minimum required volume (%.2f m3) for fluid stability."), *GetName(),
			mFluidBoxVolume, FFluidBox::MINIMUM_VOLUME);
		mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	}
	mFluidBox.SetUpAsPipe(mPipeConnections[0]->GetComponentLocation(),
		mPipeConnections[FMath::Min(1, mPipeConnections.Num() - 1)]->GetComponentLocation(), mRadius);
	// mFluidBoxVolume is for a pipe with two connections. A junction has half of it for each connection.
	mFluidBox.MaxContent = mFluidBoxVolume * FMath::Max(float(mPipeConnections.Num()) * 0.5f, 1.f);
	if (AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld()); pipes && !GetBlueprintDesigner())
	{
		pipes->RegisterFluidIntegrant(this);
	}
}

void AQPBuildablePipelineAttachment::EndPlay(const EEndPlayReason::Type reason)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(this);
	}
	Super::EndPlay(reason);
}

void AQPBuildablePipelineAttachment::Dismantle_Implementation()
{
	if (!GetIsDismantled())
	{
		MergePipesBesideIt();
	}
	Super::Dismantle_Implementation();
}

void AQPBuildablePipelineAttachment::MergePipesBesideIt()
{
	constexpr double Touching = 1;
	const auto findPartner = [this](const TCHAR* name)
	{
		const TObjectPtr<UQPPipeConnectionComponent>* const own = mPipeConnections.FindByPredicate(
			[name](const UQPPipeConnectionComponent* connection) { return connection->GetName() == name; });
		return own ? (*own)->GetPipeConnection() : nullptr;
	};
	UQPPipeConnectionComponent* const ends[] = {findPartner(TEXT("Connection0")), findPartner(TEXT("Connection1"))};
	// Replaces this attachment with a direct connection, if its two neighbors end at the same location.
	if (!ends[0] || !ends[1] || ends[0]->GetOwner() == ends[1]->GetOwner() ||
		FVector::Dist(ends[0]->GetComponentLocation(), ends[1]->GetComponentLocation()) >= Touching)
	{
		return;
	}
	const EPipeConnectionType type = ends[0]->GetPipeConnectionType();
	if (type == ends[1]->GetPipeConnectionType() && type != EPipeConnectionType::PCT_ANY)
	{
		return; // Two consumers, or two producers.
	}
	ends[0]->TakePartner();
	ends[1]->TakePartner();
	ends[0]->SetConnection(ends[1]);
	AQPBuildablePipeline* const pipes[] = {ends[0]->GetOwner<AQPBuildablePipeline>(), ends[1]->GetOwner<AQPBuildablePipeline>()};
	if (!pipes[0] || !pipes[1])
	{
		return;
	}
	if (!Execute_CanDismantle(pipes[0]) || !Execute_CanDismantle(pipes[1]))
	{
		UE_LOG(LogHologram, Warning, TEXT("%s::Dismantle, failed to merge pipelines, '%s' to '%s', CanDismantle returned false."),
			*GetName(), *pipes[0]->GetName(), *pipes[1]->GetName());
		return;
	}
	const int32 first = ends[0] == pipes[0]->GetPipeConnection1() ? 0 : 1;
	AQPBuildablePipeline::Merge({pipes[first], pipes[1 - first]}, this);
}

bool AQPBuildablePipelineAttachment::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return Cast<AQPConveyorAttachmentHologram>(hologram) || Cast<AQPPipelineAttachmentHologram>(hologram) ||
		   Super::ShouldShowCenterGuidelinesForHologram(hologram);
}
