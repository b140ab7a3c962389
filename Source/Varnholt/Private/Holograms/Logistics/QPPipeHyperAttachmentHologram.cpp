#include "Holograms/Logistics/QPPipeHyperAttachmentHologram.h"

#include "GameFramework/Pawn.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "VarnholtLog.h"

AQPPipeHyperAttachmentHologram::AQPPipeHyperAttachmentHologram()
{
	mBasePipeClass = AQPBuildablePipeHyper::StaticClass();
	mPipeAttachmentInterfaceClass = UQPPipeHyperAttachmentSnapTargetInterface::StaticClass();
}

void AQPPipeHyperAttachmentHologram::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPBuildablePipeHyperAttachment* const attachment = GetDefaultBuildable<AQPBuildablePipeHyperAttachment>())
	{
		mPipeSpliceLength = attachment->GetAttachmentLength();
	}
}

float AQPPipeHyperAttachmentHologram::GetMissingRoom() const
{
	if (mSnappedConnectionComponent || !IsValid(mSnappedPipe.Get()))
	{
		return 0;
	}
	// Splice does not cut off shorter parts, so the building would stand in the tube without being connected.
	const float room =
		mPipeSpliceLength / 2 + FMath::Max(mMinimumPipeSplitRemnantLength, AQPBuildablePipeBase::ShortestSplicedPart);
	return mSnappedPipeOffset <= room || mSnappedPipeOffset + room >= mSnappedPipe->GetLength() ? room : 0;
}

void AQPPipeHyperAttachmentHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (GetMissingRoom() > 0)
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void AQPPipeHyperAttachmentHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	if (!mSnappedConnectionComponent && mSnappedPipe)
	{
		JoinTube(inBuildable);
	}
	else if (mSnappedConnectionComponent &&
			 mSnappedConnectionComponent->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY)
	{
		JoinEnd(inBuildable);
	}
}

void AQPPipeHyperAttachmentHologram::JoinEnd(AQPBuildable* built) const
{
	constexpr float Touching = 10.f;
	UQPPipeConnectionComponentBase* const own = FindSnappingConnection(built);
	mSnappedConnectionComponent->ClearConnection();
	own->SetConnection(mSnappedConnectionComponent);
	// Connects the other connections of the attachment to the tubes that they touch.
	built->ForEachComponent<UQPPipeConnectionComponentBase>(false,
		[own](UQPPipeConnectionComponentBase* connection)
		{
			UQPPipeConnectionComponentBase* const partner =
				connection == own ? nullptr
								  : UQPPipeConnectionComponentBase::FindCompatibleOverlappingConnection(
										connection, connection->GetConnectorLocation(), nullptr, Touching);
			if (partner && connection->CanConnectTo(partner))
			{
				connection->SetConnection(partner);
			}
		});
}

void AQPPipeHyperAttachmentHologram::JoinTube(AQPBuildable* built) const
{
	UQPPipeConnectionComponentBase* back = FindConnection(built, mConnection0);
	UQPPipeConnectionComponentBase* front = FindConnection(built, mConnection1);
	if (!back || !front)
	{
		UE_LOG(LogGame, Warning, TEXT("Connection0 or Connection1 are not found on the attachment buildable %s"),
			*built->GetClass()->GetPathName());
		return;
	}
	if (mSnappedPipe->FindOffsetClosestToLocation(back->GetComponentLocation()) >
		mSnappedPipe->FindOffsetClosestToLocation(front->GetComponentLocation()))
	{
		Swap(back, front);
	}
	int32 price = mSnappedPipe->GetDismantleRefundReturnsMultiplier();
	const TArray<AQPBuildablePipeBase*> tubes =
		AQPBuildablePipeBase::Splice(mSnappedPipe, mSnappedPipeOffset, mPipeSpliceLength, GetConstructionInstigator());
	if (tubes.Num() != 2)
	{
		return;
	}
	if (AQPBuildablePipeHyperAttachment* const attachment = Cast<AQPBuildablePipeHyperAttachment>(built))
	{
		for (const AQPBuildablePipeBase* const tube : tubes)
		{
			price -= tube->GetDismantleRefundReturnsMultiplier();
		}
		attachment->SetBuiltWithPipelineRecipe(tubes[0]->GetBuiltWithRecipe());
		attachment->SetBuiltWithPipelineCostMultiplier(price);
	}
	tubes[0]->GetConnection1()->SetConnection(back);
	tubes[1]->GetConnection0()->SetConnection(front);
}
