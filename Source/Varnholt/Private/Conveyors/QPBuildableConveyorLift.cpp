#include "Conveyors/QPBuildableConveyorLift.h"

#include "Buildables/QPBuildablePoleBase.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "ProxmeshInstanceData.h"

AQPBuildableConveyorLift::AQPBuildableConveyorLift()
{
	mHologramClass = AQPConveyorLiftHologram::StaticClass();
	mIsConveyorLift = true;
	mSnappedPassthroughs.SetNum(2);
}

void AQPBuildableConveyorLift::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableConveyorLift, mTopTransform, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableConveyorLift, mIsReversed, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableConveyorLift, mSnappedPassthroughs, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableConveyorLift, mOpposingConnectionClearance, COND_InitialOnly);
}

void AQPBuildableConveyorLift::BeginPlay()
{
	mSnappedPassthroughs.SetNum(2);
	if (!HasAuthority())
	{
		// A malicious server can send any length.
		RemoveEndlessShaft();
	}
	SetLength(GetHeight());
	SetupConnections();

	const double height = mTopTransform.GetTranslation().Z;
	mItemPathDirection = FVector(0, 0, height > 0 ? 1 : height < 0 ? -1 : 0) * (mIsReversed ? -1 : 1);
	mItemPathStart = mIsReversed ? mTopTransform.GetTranslation() : FVector::ZeroVector;

	FQPClearanceData clearance;
	clearance.Type = EClearanceType::CT_Soft;
	clearance.ClearanceBox = FitClearance(float(height), mMeshHeight, FVector2D(100, 100), FVector::ZeroVector,
		GetPassthrough(0) != nullptr, GetPassthrough(1) != nullptr, false);
	AddClearanceData(clearance);
	Super::BeginPlay();
}

void AQPBuildableConveyorLift::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	RemoveEndlessShaft();
}

void AQPBuildableConveyorLift::RemoveEndlessShaft()
{
	if (!IsPossibleLength(mTopTransform.GetTranslation().Size()))
	{
		mTopTransform = FTransform(FVector(0, 0, mMeshHeight));
	}
}

void AQPBuildableConveyorLift::SetSnappedPassthroughs(AQPBuildablePassthrough* atOrigin, AQPBuildablePassthrough* atTop)
{
	mSnappedPassthroughs = {atOrigin, atTop};
}

void AQPBuildableConveyorLift::SetupConnections()
{
	mConnection0->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
	mConnection1->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	UQPFactoryConnectionComponent* const ends[] = {mConnection0, mConnection1};
	for (int32 index = 0; index < 2; ++index)
	{
		const bool isAtTop = (index == 1) != mIsReversed;
		const FTransform place = isAtTop ? mTopTransform : FTransform::Identity;
		if (GetPassthrough(isAtTop ? 1 : 0))
		{
			// The connector at a passthrough faces straight up or down, away from the other end of the lift.
			const bool isHigher = isAtTop == mTopTransform.GetTranslation().Z > 0;
			const FVector facing = isHigher ? FVector::UpVector : FVector::DownVector;
			ends[index]->SetRelativeLocationAndRotation(place.GetTranslation(), facing.ToOrientationQuat());
			continue;
		}
		ends[index]->SetRelativeTransform(place);
		if (HasAuthority())
		{
			const UQPFactoryConnectionComponent* const partner = ends[index]->GetConnection();
			const AQPBuildable* const building = partner ? partner->GetOuterBuildable() : nullptr;
			mOpposingConnectionClearance[index] =
				IsValid(building) && !building->IsA<AQPBuildableConveyorBase>() ? partner->GetConnectorClearance() : 0.f;
		}
	}
}

void AQPBuildableConveyorLift::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	if (isBlueprintWorld)
	{
		SetupConnections();
	}
}

void AQPBuildableConveyorLift::Dismantle_Implementation()
{
	for (AQPBuildablePassthrough* const passthrough : mSnappedPassthroughs)
	{
		if (IsValid(passthrough))
		{
			passthrough->OnAttachedBuildableDismantled(this);
		}
	}
	Super::Dismantle_Implementation();
}

void AQPBuildableConveyorLift::Upgrade_Implementation(AActor* newActor)
{
	if (AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(newActor))
	{
		lift->SetItems(TakeItems());
		lift->mSnappedPassthroughs = Exchange(mSnappedPassthroughs, {nullptr, nullptr});
	}
}

void AQPBuildableConveyorLift::OnRep_SnappedPassthroughs()
{
	if (HasActorBegunPlay())
	{
		RemoveInstances();
		SetupInstances(false);
	}
}

FBox AQPBuildableConveyorLift::FitClearance(float height, float meshHeight, const FVector2D& extent, const FVector& offset,
	bool hasPassthrough0, bool hasPassthrough1, bool isTopDown)
{
	const double cut = hasPassthrough0 ? 200 : 0;
	const double centre = (height + meshHeight - 100 - cut) / 2 + ((isTopDown ? hasPassthrough1 : hasPassthrough0) ? 50 : 0);
	const double half = (FMath::Abs(height) + meshHeight + 100 - cut) / 2 - 30 + offset.Z;
	const FVector2D side(extent.X + offset.X, extent.Y + offset.Y);
	return FBox(FVector(-side.X, -side.Y, centre - half), FVector(side.X, side.Y, centre + half));
}

FVector AQPBuildableConveyorLift::GetLocalLocationAtOffset(float offset) const
{
	return mItemPathStart + mItemPathDirection * offset;
}

float AQPBuildableConveyorLift::FindOffsetClosestToLocation(const FVector& location) const
{
	const FVector way = GetActorTransform().InverseTransformPosition(location) - mItemPathStart;
	return float(FMath::Clamp(FVector::DotProduct(way, mItemPathDirection), 0., double(GetLength())));
}

void AQPBuildableConveyorLift::GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const
{
	out_location = GetActorTransform().TransformPosition(GetLocalLocationAtOffset(offset));
	out_direction = GetActorTransform().TransformVector(mItemPathDirection);
}

int32 AQPBuildableConveyorLift::GetDismantleRefundReturnsMultiplier() const
{
	return GetCostMultiplierForLength(GetHeight(), mMeshHeight);
}

TArray<FInstanceData> AQPBuildableConveyorLift::GetActorLightweightInstanceData_Implementation()
{
	TArray<FInstanceData> instances;
	if (mTopTransform.GetTranslation().IsZero())
	{
		// Only the default object of the class has a height of 0. It needs no meshes.
		return instances;
	}
	const UQPFactoryConnectionComponent* const ends[] = {mConnection0, mConnection1};
	for (int32 index = 0; index < 2; ++index)
	{
		if (GetPassthrough((index == 1) != mIsReversed ? 1 : 0) || !mBellowMesh)
		{
			continue;
		}
		FTransform place = ends[index]->GetRelativeTransform();
		place.AddToTranslation(place.GetUnitAxis(EAxis::X) * (ends[index]->GetConnectorClearance() - 100));
		place.SetScale3D(FVector(1 + mOpposingConnectionClearance[index] / 100, 1, 1));
		FInstanceData& bellow = instances.AddDefaulted_GetRef();
		bellow.Mesh = mBellowMesh;
		bellow.RelativeTransform = place;
	}
	AddShaft(instances, mTopTransform, mIsReversed, GetPassthrough(0), GetPassthrough(1));
	for (FInstanceData& instance : instances)
	{
		instance.CollisionProfile = TEXT("BlockAllExceptCamera");
	}
	return instances;
}

void AQPBuildableConveyorLift::AddShaft(TArray<FInstanceData>& out_instances, const FTransform& topTransform, bool isReversed,
	const AQPBuildablePassthrough* lower, const AQPBuildablePassthrough* upper) const
{
	if (mMeshHeight < 1)
	{
		return;
	}
	const double height = topTransform.GetTranslation().Z;
	const bool goesDown = height < 0;
	const double sign = goesDown ? -1 : height > 0 ? 1 : 0;
	const double piece = mMeshHeight;
	const double lowerThickness = lower ? lower->GetSnappedBuildingThickness() : 0;
	const double upperThickness = upper ? upper->GetSnappedBuildingThickness() : 0;
	const double visible = FMath::Abs(height) - (lowerThickness + upperThickness) / 2;
	const int32 numPieces = FMath::Max(int32(FMath::RoundToInt(visible / piece)) + (lower && upper ? 0 : 1), 1);
	const int32 count = goesDown && visible <= piece ? 1 : numPieces;
	const bool isFlipped = mFlipMeshOnReverse && isReversed != goesDown;
	const bool endsWithHalf = (!lower || goesDown) && upper && int32(visible) % int32(piece) != 0;

	struct FPiece
	{
		UStaticMesh* Mesh = nullptr;
		FTransform Transform = FTransform::Identity;
	};
	TArray<FPiece> pieces;
	pieces.SetNum(count);
	const int32 first = lower ? 0 : 1;
	const int32 last = count - 1;
	for (int32 index = first; index < count; ++index)
	{
		double shift = 50;
		if (lower)
		{
			shift = -0.5 * lowerThickness * sign;
			if (goesDown)
			{
				const bool isHalf = (!upper && index == last - 1) || isFlipped || (endsWithHalf && index == last);
				shift += isHalf ? piece / 2 : piece;
			}
		}
		const bool isHalfPiece = goesDown && lower && !upper && index == last - 1;
		pieces[index].Mesh = isHalfPiece ? mHalfMidMesh : mMidMesh;
		pieces[index].Transform = FTransform(topTransform.GetRotation(), FVector(0, 0, index * sign * piece - shift));
	}
	if (!upper)
	{
		pieces[last] = {goesDown ? mBottomMesh.Get() : mTopMesh.Get(), topTransform};
	}
	else if (endsWithHalf)
	{
		pieces[last].Mesh = mHalfMidMesh;
	}
	if (isFlipped)
	{
		const double lift = !lower && upper ? 0 : 100;
		const FTransform flip(FRotator(180, 0, 0), topTransform.GetTranslation() + FVector(0, 0, lift));
		for (int32 index = first; index < (upper ? count : last); ++index)
		{
			pieces[index].Transform = pieces[index].Transform * flip;
		}
	}
	if (!lower)
	{
		pieces[0] = {goesDown ? mTopMesh.Get() : mBottomMesh.Get(), FTransform::Identity};
	}
	else if (count > 1)
	{
		pieces[0].Mesh = mMidMesh;
	}
	for (const FPiece& part : pieces)
	{
		if (part.Mesh)
		{
			FInstanceData& instance = out_instances.AddDefaulted_GetRef();
			instance.Mesh = part.Mesh;
			instance.RelativeTransform = part.Transform;
		}
	}
}

void AQPBuildableConveyorLift::BuildStaticMeshes(USceneComponent* parent, const FTransform& topTransform, bool isReversed,
	const TArray<TObjectPtr<AQPBuildablePassthrough>>& passthroughs, TArray<TObjectPtr<UStaticMeshComponent>>& inout_pieces,
	TFunctionRef<UStaticMeshComponent*(USceneComponent*)> makePiece) const
{
	check(parent);
	TArray<FInstanceData> pieces;
	AddShaft(pieces, topTransform, isReversed, passthroughs[0], passthroughs[1]);
	while (inout_pieces.Num() > pieces.Num())
	{
		inout_pieces.Pop()->DestroyComponent();
	}
	while (inout_pieces.Num() < pieces.Num())
	{
		inout_pieces.Add(makePiece(parent));
	}
	for (int32 index = 0; index < pieces.Num(); ++index)
	{
		inout_pieces[index]->SetStaticMesh(pieces[index].Mesh);
		inout_pieces[index]->SetRelativeTransform(pieces[index].RelativeTransform);
		if (!inout_pieces[index]->IsRegistered())
		{
			inout_pieces[index]->RegisterComponent();
		}
	}
}

bool AQPBuildableConveyorLift::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return AQPBuildablePoleBase::IsUpright(hologram);
}
