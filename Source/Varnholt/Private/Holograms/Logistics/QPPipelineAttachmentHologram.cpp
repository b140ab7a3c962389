#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"

#include "GameFramework/Pawn.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineAttachment.h"
#include "Pipes/QPPipeAttachmentSnapTargetInterface.h"
#include "Pipes/QPPipeConnectionComponent.h"

AQPPipelineAttachmentHologram::AQPPipelineAttachmentHologram()
{
	mBasePipeClass = AQPBuildablePipeline::StaticClass();
	mPipeAttachmentInterfaceClass = UQPPipeAttachmentSnapTargetInterface::StaticClass();
	mUsePipeConnectionFrameMesh = mUsePipeConnectionArrowMesh = false;
}

void AQPPipelineAttachmentHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildablePipelineAttachment::StaticClass());
	for (UQPPipeConnectionComponentBase* const connection : mPipeConnectionComponents)
	{
		if (mUseProducerDirectionalArrow && connection->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER)
		{
			CreatePipeOutletArrow(connection, mProducerArrowRelativeLocation);
		}
	}
}

/** Connects `connection` to `partner`, and disconnects `partner` from its previous connection. */
static void Join(UQPPipeConnectionComponentBase* connection, UQPPipeConnectionComponentBase* partner)
{
	if (connection && partner)
	{
		// Disconnects `partner`. ClearConnection would also remove the fluid in the port of a machine.
		partner->TakePartner();
		connection->SetConnection(partner);
	}
}

void AQPPipelineAttachmentHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	if (!mSnappedConnectionComponent && mSnappedPipe)
	{
		JoinPipe(inBuildable);
	}
	else if (mSnappedConnectionComponent &&
			 mSnappedConnectionComponent->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY)
	{
		Join(FindSnappingConnection(inBuildable), mSnappedConnectionComponent);
	}
}

void AQPPipelineAttachmentHologram::JoinPipe(AQPBuildable* built) const
{
	// Minimum length of a piece of pipe, in cm. The attachment goes to the pipe's end if a piece would be shorter.
	constexpr float ShortestPiece = 50.f;
	AQPBuildablePipeline* const pipe = CastChecked<AQPBuildablePipeline>(mSnappedPipe);
	UQPPipeConnectionComponentBase* first = FindConnection(built, mConnection0);
	UQPPipeConnectionComponentBase* second = FindConnection(built, mConnection1);
	FVector location;
	FVector direction;
	pipe->GetLocationAndDirectionAtOffset(mSnappedPipeOffset, location, direction);
	if (first && second && ((first->GetConnectorNormal() - second->GetConnectorNormal()) | direction) > 0)
	{
		Swap(first, second);
	}
	if (mSnappedPipeOffset < ShortestPiece)
	{
		Join(first, pipe->GetConnection0()->GetConnection());
		Join(second, pipe->GetConnection0());
	}
	else if (mSnappedPipeOffset > pipe->GetLength() - ShortestPiece)
	{
		UQPPipeConnectionComponentBase* const next = pipe->GetConnection1()->GetConnection();
		Join(first, pipe->GetConnection1());
		Join(second, next);
	}
	else
	{
		const TArray<AQPBuildablePipeline*> pipes =
			AQPBuildablePipeline::Split(pipe, mSnappedPipeOffset, false, GetConstructionInstigator());
		check(pipes.Num() == 2);
		Join(first, pipes[0]->GetConnection1());
		Join(second, pipes[1]->GetConnection0());
	}
}

AQPPipelineJunctionHologram::AQPPipelineJunctionHologram()
{
	mRotationAxis = 2;
	mIncrementSnappedConnectionOnScroll = false;
	mHasPipeRotationBuildStep = false;
	mUseGradualFoundationRotations = true;
}

int32 AQPPipelineJunctionHologram::GetRotationStep() const
{
	if (mSnappedPipe || mSnappedBuilding)
	{
		return 45;
	}
	return mSnappedConnectionComponent ? 180 : AQPFactoryHologram::GetRotationStep();
}
