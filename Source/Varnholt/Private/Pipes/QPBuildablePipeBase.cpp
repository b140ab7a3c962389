#include "Pipes/QPBuildablePipeBase.h"

#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

using namespace ESplineCoordinateSpace;

AQPBuildablePipeBase::AQPBuildablePipeBase()
{
	mHologramClass = AQPPipelineHologram::StaticClass();
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->ClearSplinePoints();
	mSnappedPassthroughs.SetNum(2);
	NetDormancy = DORM_Awake;
}

void AQPBuildablePipeBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildablePipeBase, mSplineData, COND_InitialOnly);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePipeBase, mSnappedPassthroughs, FDoRepLifetimeParams{.bIsPushBased = true});
}

// Lifecycle

void AQPBuildablePipeBase::BeginPlay()
{
	mSnappedPassthroughs.SetNum(2);
	FSplineBuildings::RemoveEndlessLineOfServer(*this, mSplineData);
	if (mSplineData.Num() < 2)
	{
		UE_LOG(LogGame, Error, TEXT("%s has %d points, but a pipe needs two. It is removed."), *GetName(), mSplineData.Num());
		mSplineData.SetNum(2);
		if (HasAuthority())
		{
			SetLifeSpan(0.001f);
		}
	}
	PopulateSplineComponentFromSplinePointsData();

	const FVector extent(40, 80, 80);
	FSplineBuildings::CreateCollision(mSplineComponent, extent, float(extent.Y), PhysicalMaterial);
	SetupConnections();
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPBuildablePipeBase::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void AQPBuildablePipeBase::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	mSnappedPassthroughs.SetNum(2);
	FSplineBuildings::RemoveEndlessLine(mSplineData);
}

void AQPBuildablePipeBase::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	UnrotateForBlueprintPlaced();
	if (isBlueprintWorld && !mSplineData.IsEmpty())
	{
		SetupConnections();
	}
}

void AQPBuildablePipeBase::UnrotateForBlueprintPlaced()
{
	FSplineBuildings::Unrotate(*this, mSplineData);
}

void AQPBuildablePipeBase::Dismantle_Implementation()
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

void AQPBuildablePipeBase::Upgrade_Implementation(AActor* newActor)
{
	if (AQPBuildablePipeBase* const pipe = Cast<AQPBuildablePipeBase>(newActor))
	{
		HandOverPassthrough(0, pipe);
		HandOverPassthrough(1, pipe);
		pipe->OnRep_SnappedPassthroughs();
	}
}

// Shape of the pipe

TSubclassOf<UQPPipeConnectionComponentBase> AQPBuildablePipeBase::GetConnectionType_Implementation()
{
	return UQPPipeConnectionComponentBase::StaticClass();
}

UQPConnectionComponent* AQPBuildablePipeBase::GetSplineConnection0() const
{
	return mConnection0;
}

UQPConnectionComponent* AQPBuildablePipeBase::GetSplineConnection1() const
{
	return mConnection1;
}

void AQPBuildablePipeBase::PopulateSplineComponentFromSplinePointsData()
{
	FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
	mLength = mSplineComponent->GetSplineLength();
	mSplineComponent->SetDefaultUpVector(FindUpVector(), Local);
}

FVector AQPBuildablePipeBase::FindUpVector() const
{
	constexpr double Sharpest = 0.99;
	constexpr double SharpestCurve = 0.91;
	constexpr double Aligned = 0.9;
	const FVector forward = FVector::ForwardVector;
	const FVector diagonal = (forward + FVector::LeftVector) / 2;
	const auto isAlong = [](const FVector& first, const FVector& second, double limit)
	{ return first.IsZero() || second.IsZero() || FMath::Abs(first | second) >= limit; };

	// The up vector is the average of the axes around which the pipe bends.
	FVector up = FVector::ZeroVector;
	for (int32 index = 2; index < mSplineData.Num(); ++index)
	{
		const FVector before = (mSplineData[index - 1].Location - mSplineData[index - 2].Location).GetSafeNormal();
		const FVector after = (mSplineData[index].Location - mSplineData[index - 1].Location).GetSafeNormal();
		if (!isAlong(before, after, Sharpest))
		{
			const FVector normal = (before ^ after).GetSafeNormal();
			up += (normal | up) < 0 ? -normal : normal;
		}
	}
	if (!up.IsZero())
	{
		up = up.GetSafeNormal();
	}
	else
	{
		const FVector middle = mSplineComponent->GetLocationAtDistanceAlongSpline(mLength / 2, Local);
		const FVector begin = (middle - mSplineComponent->GetLocationAtDistanceAlongSpline(0, Local)).GetSafeNormal();
		const FVector end = (mSplineComponent->GetLocationAtDistanceAlongSpline(mLength, Local) - middle).GetSafeNormal();
		if (!isAlong(begin, end, SharpestCurve))
		{
			up = (begin ^ end).GetSafeNormal();
		}
		else
		{
			// A straight pipe uses the up vector of one of its connections. Vectors that are parallel to the pipe are skipped.
			check(mConnection0 && mConnection1);
			const FVector ups[] = {mConnection0->GetUpVector(), mConnection1->GetUpVector()};
			up = !isAlong(begin, ups[0], Aligned) ? ups[0] : !isAlong(begin, ups[1], Aligned) ? ups[1] : diagonal;
		}
	}
	up = up.Z < 0 ? -up : up;
	return up.Equals(forward, 1e-4) || up.Equals(-forward, 1e-4) ? diagonal.GetSafeNormal() : up;
}

void AQPBuildablePipeBase::SetupConnections()
{
	if (!mConnection0 || !mConnection1)
	{
		return;
	}
	const auto place = [this](UQPPipeConnectionComponentBase* end, int32 index, const FVector& location, const FVector& facing)
	{
		const AQPBuildablePassthrough* const passthrough = mSnappedPassthroughs[index];
		end->SetRelativeLocationAndRotation(
			IsValid(passthrough) ? GetActorTransform().InverseTransformPosition(passthrough->GetActorLocation()) : location,
			facing.ToOrientationQuat());
		end->SetDisallowSnappingTo(IsValid(passthrough));
	};
	place(mConnection0, 0, mSplineData[0].Location, -mSplineData[0].LeaveTangent);
	place(mConnection1, 1, mSplineData.Last().Location, mSplineData.Last().ArriveTangent);
}

void AQPBuildablePipeBase::SetSnappedPassthroughs(AQPBuildablePassthrough* atBegin, AQPBuildablePassthrough* atEnd)
{
	mSnappedPassthroughs = {atBegin, atEnd};
	MarkChanged(mSnappedPassthroughs);
}

void AQPBuildablePipeBase::OnRep_SnappedPassthroughs()
{
	if (HasActorBegunPlay())
	{
		mSnappedPassthroughs.SetNum(2);
		SetupConnections();
	}
}

float AQPBuildablePipeBase::FindOffsetClosestToLocation(const FVector& location) const
{
	return mSplineComponent->FindDistanceClosestToWorldLocation(location);
}

void AQPBuildablePipeBase::GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const
{
	const float key = mSplineComponent->GetInputKeyAtDistanceAlongSpline(offset);
	out_location = mSplineComponent->GetLocationAtSplineInputKey(key, World);
	out_direction = mSplineComponent->GetDirectionAtSplineInputKey(key, World);
}

void AQPBuildablePipeBase::CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
	const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance)
{
	FSplineBuildings::CreateClearance(spline, points, actorTransform, FVector2D(75, 75), 50, 20, out_data, maxDistance);
}

void AQPBuildablePipeBase::GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const
{
	if (!HasActorBegunPlay() && !mSplineData.IsEmpty())
	{
		FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
	}
	CreateClearanceData(mSplineComponent, mSplineData, GetActorTransform(), out_data);
}

void AQPBuildablePipeBase::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	Super::GetClearanceData_Implementation(out_data);
	if (mCachedClearanceData.IsEmpty())
	{
		GenerateCachedClearanceData(mCachedClearanceData);
	}
	out_data.Append(mCachedClearanceData);
}

TArray<FInstanceData> AQPBuildablePipeBase::GetActorLightweightInstanceData_Implementation()
{
	return FSplineBuildings::CreateInstances(mSplineComponent, mMesh, mMeshLength, mSplineMeshMaterial, 2);
}

float AQPBuildablePipeBase::GetSignificanceRange()
{
	return float(GetSplineBoundingBox().GetExtent().GetMax()) + 2500;
}

// Replacing pipes

AQPBuildablePipeBase* AQPBuildablePipeBase::BeginReplacement(const FVector& location, TArray<FSplinePointData> points) const
{
	AQPBuildablePipeBase* const pipe = CastChecked<AQPBuildablePipeBase>(FSplineBuildings::BeginReplacement(this, location));
	pipe->mSplineData = MoveTemp(points);
	pipe->SetupConnections();
	return pipe;
}

void AQPBuildablePipeBase::HandOverPassthrough(int32 end, AQPBuildablePipeBase* to)
{
	to->mSnappedPassthroughs[end] = Exchange(mSnappedPassthroughs[end], nullptr);
	MarkChanged(mSnappedPassthroughs);
	to->MarkChanged(to->mSnappedPassthroughs);
	if (IsValid(to->mSnappedPassthroughs[end].Get()))
	{
		to->mSnappedPassthroughs[end]->OnAttachedBuildableReplaced(this, end == 0 ? to->mConnection0 : to->mConnection1);
	}
}

void AQPBuildablePipeBase::Join(UQPPipeConnectionComponentBase* end, UQPPipeConnectionComponentBase* partner)
{
	if (partner)
	{
		end->SetConnection(partner);
	}
}

void AQPBuildablePipeBase::DismantleReplaced(AQPBuildablePipeBase* pipe)
{
	TArray<AActor*> children;
	Execute_GetChildDismantleActors(pipe, children);
	for (AActor* const child : children)
	{
		Execute_Dismantle(child);
	}
	Execute_Dismantle(pipe);
}

/** Sets the tangent lengths so that the curve between two neighboring points is close to a circular arc. */
static void FitTangents(FSplinePointData& from, FSplinePointData& to)
{
	const FVector leave = from.LeaveTangent.GetSafeNormal();
	const FVector arrive = to.ArriveTangent.GetSafeNormal();
	const double angle = FMath::Acos(FMath::Clamp(arrive | leave, -1., 1.));
	const double length = FVector::Dist(from.Location, to.Location) / FMath::Square(FMath::Cos(angle / 4));
	from.LeaveTangent = leave * length;
	to.ArriveTangent = arrive * length;
}

TArray<AQPBuildablePipeBase*> AQPBuildablePipeBase::Splice(
	AQPBuildablePipeBase* pipe, float offset, float gapLength, AActor* instigator)
{
	check(pipe && pipe->mSplineComponent);
	const USplineComponent* const spline = pipe->mSplineComponent;
	const TArray<FSplinePointData>& points = pipe->mSplineData;
	check(points.Num() >= 2 && points.Num() == spline->GetNumberOfSplinePoints());
	const float gapBegin = offset - gapLength / 2;
	const float gapEnd = offset + gapLength / 2;
	if (gapBegin < ShortestSplicedPart || gapEnd > pipe->mLength - ShortestSplicedPart)
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildablePipeBase::Splice, failed to splice '%s'."), *pipe->GetName());
		return {};
	}

	TArray<FSplinePointData> first;
	TArray<FSplinePointData> second;
	TArray<FSplinePointData> gap;
	FSplineBuildings::Cut(spline, points, gapBegin, first, gap);
	gap.Reset();
	FSplineBuildings::Cut(spline, points, gapEnd, gap, second);
	// The building that fills the gap is straight, so both pipes have to end in the same direction.
	const FVector direction = spline->GetDirectionAtDistanceAlongSpline(offset, Local);
	first.Last().ArriveTangent = first.Last().LeaveTangent = direction;
	second[0].ArriveTangent = second[0].LeaveTangent = direction;
	FitTangents(first[first.Num() - 2], first.Last());
	FitTangents(second[0], second[1]);

	UQPPipeConnectionComponentBase* const atBegin = pipe->mConnection0->TakePartner();
	UQPPipeConnectionComponentBase* const atEnd = pipe->mConnection1->TakePartner();
	const FVector origin = pipe->GetActorLocation();
	AQPBuildablePipeBase* const before = pipe->BeginReplacement(origin, MoveTemp(first));
	AQPBuildablePipeBase* const after = pipe->BeginReplacement(origin + gap.Last().Location, MoveTemp(second));
	pipe->HandOverPassthrough(0, before);
	pipe->HandOverPassthrough(1, after);
	Join(before->mConnection0, atBegin);
	Join(after->mConnection1, atEnd);
	for (AQPBuildablePipeBase* const part : {before, after})
	{
		part->PlayBuildEffects(instigator);
		part->DeferredBeginPlay();
	}
	FSplineBuildings::ShareOutPrice<AQPBuildablePipeBase>({pipe}, {before, after});
	DismantleReplaced(pipe);
	return {before, after};
}
