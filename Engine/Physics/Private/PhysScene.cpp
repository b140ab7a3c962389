#include "PhysicsEngine/PhysScene.h"

#include "Collision/BodyTree.h"
#include "Collision/Ground.h"
#include "Collision/NarrowPhase.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Misc/CoreGlobals.h"
#include "PhysicsEngine/BodyInstance.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "SceneBody.h"
#include "Simulation/BodySimulation.h"

/** Shape of a query in world space, at the start of its path. Computed once, and then compared with each body. */
struct FPhysScene::FQueryShape
{
	struct FPart
	{
		FPosedHull Hull;
		FConvex Solid;
	};
	TArray<FPart, TInlineAllocator<1>> Parts;
	FBox Bounds;

	FQueryShape(TArrayView<const FCollisionPart> shape, const FTransform& transform)
	{
		// The array must not be resized after this loop, because each Solid points to the Hull of its part.
		Parts.SetNum(shape.Num());
		for (int32 i = 0; i < shape.Num(); ++i)
		{
			Parts[i].Solid = FConvex(shape[i], transform, Parts[i].Hull);
			Bounds += Parts[i].Solid.GetBounds();
		}
	}
	bool IsPoint() const { return Parts.Num() == 1 && Parts[0].Solid.IsPoint(); }
};

struct FPhysScene::FFound
{
	FImpact Impact;
	/** Fraction of the path at which the body was hit, rounded as in FHitResult. */
	float Time = 1.f;
	int32 Body = INDEX_NONE;
	int32 BodyPart = 0;
	int32 ShapePart = 0;
	ECollisionResponse Response = ECR_Block;
	// The next two members are only set for hits on a height field.
	FVector Contact;
	FVector FaceNormal;
};

FCollisionFilter::FCollisionFilter(const FCollisionObjectQueryParams& types) : ObjectTypes(types.GetQueryBitfield())
{
	if (!types.IsValid())
	{
		Responses = &FCollisionResponseParams::DefaultResponseParam.CollisionResponse;
	}
}

ECollisionResponse FCollisionFilter::GetResponse(const FBodyInstance& body) const
{
	if (Responses)
	{
		return FMath::Min(Responses->GetResponse(body.GetObjectType()), body.GetResponseToChannel(Channel));
	}
	return (ObjectTypes & 1u << body.GetObjectType()) != 0 ? ECR_Block : ECR_Ignore;
}

FPhysScene::FPhysScene() : Tree(MakeUnique<FBodyTree>()), Simulation(MakeUnique<FBodySimulation>(*this)) {}

FPhysScene::~FPhysScene() = default;

/** Checks that the caller is on the game thread, which waits while worker threads run queries. */
void FPhysScene::CheckMayChange() const
{
	check(IsInGameThread());
}

int32 FPhysScene::AddBody(
	const FBodyInstance& instance, TSharedRef<const FCollisionGeometry> geometry, const FTransform& transform, int32 item)
{
	CheckMayChange();
	int32 index = FirstFree;
	if (index != INDEX_NONE)
	{
		FirstFree = Bodies[index].NextFree;
	}
	else
	{
		index = Bodies.AddDefaulted();
	}
	FSceneBody& body = Bodies[index];
	body.Transform = transform;
	body.Geometry = geometry;
	body.Instance = &instance;
	body.Number = NextNumber++;
	body.Item = item;
	Tree->Add(index, geometry->GetBounds(transform), instance.IsMovable());
	++BodyCount;
	return index;
}

void FPhysScene::RemoveBody(int32 index)
{
	CheckMayChange();
	const bool wasSupport = Bodies[index].IsSupport;
	NumItemChanges += Bodies[index].Item != INDEX_NONE;
	Tree->Remove(index);
	Bodies[index] = FSceneBody();
	Bodies[index].NextFree = FirstFree;
	FirstFree = index;
	--BodyCount;
	if (wasSupport)
	{
		Simulation->WakeBodiesOn(index);
	}
}

void FPhysScene::MoveBody(int32 index, const FTransform& transform)
{
	CheckMayChange();
	FSceneBody& body = Bodies[index];
	body.Transform = transform;
	Tree->Move(index, body.Geometry->GetBounds(transform));
	if (body.IsSupport)
	{
		body.IsSupport = false;
		Simulation->WakeBodiesOn(index);
	}
}

void FPhysScene::SetBodyItem(int32 body, int32 item)
{
	CheckMayChange();
	Bodies[body].Item = item;
	++NumItemChanges;
}

const FTransform& FPhysScene::GetBodyTransform(int32 body) const
{
	return Bodies[body].Transform;
}

FBox FPhysScene::GetBodyBounds(int32 body) const
{
	return Bodies[body].Geometry->GetBounds(Bodies[body].Transform);
}

bool FPhysScene::IsWanted(const FSceneBody& body, const FCollisionFilter& filter, const FCollisionQueryParams& params,
	ECollisionResponse& outResponse) const
{
	const FBodyInstance& instance = *body.Instance;
	outResponse = filter.GetResponse(instance);
	if (outResponse == ECR_Ignore || !instance.IsQueryEnabled())
	{
		return false;
	}
	if (outResponse == ECR_Block ? params.bIgnoreBlocks : params.bIgnoreTouches)
	{
		return false;
	}
	if (params.MobilityType != EQueryMobilityType::Any &&
		instance.IsMovable() != (params.MobilityType == EQueryMobilityType::Dynamic))
	{
		return false;
	}
	return !params.GetIgnoredActors().Contains(instance.GetOwnerActor()) &&
		   !params.GetIgnoredComponents().Contains(instance.GetOwnerComponent());
}

/** Finds the earliest contact between any part of the shape and any part of the body. */
bool FPhysScene::SweepBody(int32 index, const FQueryShape& shape, const FVector& way, FFound& outFound) const
{
	const FSceneBody& body = Bodies[index];
	bool found = false;
	const auto consider = [&](const FFound& candidate)
	{
		if (!found || candidate.Impact.Time < outFound.Impact.Time ||
			(candidate.Impact.Time == outFound.Impact.Time && candidate.Impact.Depth > outFound.Impact.Depth))
		{
			found = true;
			outFound = candidate;
		}
	};
	FFound candidate;
	candidate.Body = index;
	for (int32 i = 0; i < shape.Parts.Num(); ++i)
	{
		candidate.ShapePart = i;
		if (const FHeightField* const ground = body.Geometry->GetHeightField())
		{
			if (SweepOverGround(shape.Parts[i].Solid, way, *ground, body.Transform, candidate.Impact, candidate.FaceNormal,
					candidate.Contact))
			{
				consider(candidate);
			}
			continue;
		}
		const TArray<FCollisionPart>& parts = body.Geometry->GetParts();
		for (int32 j = 0; j < parts.Num(); ++j)
		{
			FPosedHull hull;
			candidate.BodyPart = j;
			if (Sweep(shape.Parts[i].Solid, way, FConvex(parts[j], body.Transform, hull), candidate.Impact))
			{
				consider(candidate);
			}
		}
	}
	outFound.Time = float(outFound.Impact.Time);
	return found;
}

bool FPhysScene::OverlapBody(int32 index, const FQueryShape& shape) const
{
	const FSceneBody& body = Bodies[index];
	const FHeightField* const ground = body.Geometry->GetHeightField();
	for (const FQueryShape::FPart& part : shape.Parts)
	{
		if (ground && DoesOverlapGround(part.Solid, *ground, body.Transform))
		{
			return true;
		}
		for (const FCollisionPart& bodyPart : body.Geometry->GetParts())
		{
			FPosedHull hull;
			if (DoOverlap(part.Solid, FConvex(bodyPart, body.Transform, hull)))
			{
				return true;
			}
		}
	}
	return false;
}

void FPhysScene::FillHit(FHitResult& outHit, const FFound& found, const FQueryShape& shape, const FVector& start,
	const FVector& end, const FCollisionQueryParams& params) const
{
	const FSceneBody& body = Bodies[found.Body];
	const FBodyInstance& instance = *body.Instance;
	const FVector way = end - start;
	outHit = FHitResult(start, end);
	outHit.Time = found.Time;
	outHit.Distance = float(found.Impact.Time * way.Size());
	outHit.Location = start + way * found.Impact.Time;
	outHit.Normal = found.Impact.Normal;
	outHit.bStartPenetrating = found.Impact.Depth > 0;
	outHit.PenetrationDepth = float(found.Impact.Depth);
	outHit.bBlockingHit = found.Response == ECR_Block;
	outHit.HitObjectHandle = instance.GetOwnerHandle();
	outHit.Component = instance.GetWeakOwnerComponent();
	outHit.Item = body.Item;
	outHit.BoneName = instance.BoneName;
	if (params.bReturnPhysicalMaterial)
	{
		outHit.PhysMaterial = instance.GetSurfaceMaterial();
	}

	if (body.Geometry->GetHeightField())
	{
		outHit.ImpactPoint = found.Contact;
		outHit.ImpactNormal = found.FaceNormal;
	}
	else if (shape.IsPoint())
	{
		outHit.ImpactPoint = outHit.Location;
		outHit.ImpactNormal = outHit.Normal;
	}
	else
	{
		FPosedHull hull;
		const FConvex solid(body.Geometry->GetParts()[found.BodyPart], body.Transform, hull);
		FConvex stopped = shape.Parts[found.ShapePart].Solid;
		stopped.Center += way * found.Impact.Time;
		outHit.ImpactPoint = GetContactPoint(stopped, solid, outHit.Normal);
		outHit.ImpactNormal = outHit.bStartPenetrating
								  ? outHit.Normal
								  : GetFaceNormal(solid, outHit.ImpactPoint, way.GetSafeNormal(), outHit.Normal);
	}
}

bool FPhysScene::IsBefore(const FFound& a, const FFound& b) const
{
	return a.Time != b.Time ? a.Time < b.Time : Bodies[a.Body].Number < Bodies[b.Body].Number;
}

bool FPhysScene::SweepSingle(FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start,
	const FVector& end, const FCollisionFilter& filter, const FCollisionQueryParams& params) const
{
	outHit = FHitResult(start.GetTranslation(), end);
	if (shape.IsEmpty())
	{
		return false;
	}
	const FQueryShape posed(shape, start);
	const FVector way = end - start.GetTranslation();
	FFound nearest;
	double limit = 1;
	Tree->ForEachOnWay(posed.Bounds, way, limit,
		[&](int32 body)
		{
			FFound found;
			if (IsWanted(Bodies[body], filter, params, found.Response) && found.Response == ECR_Block &&
				SweepBody(body, posed, way, found) && (params.bFindInitialOverlaps || found.Impact.Depth == 0) &&
				(nearest.Body == INDEX_NONE || IsBefore(found, nearest)))
			{
				nearest = found;
				// Slightly increases the limit, so that bodies that are hit at the same time are still tested.
				limit = __builtin_nextafterf(found.Time, 2.f);
			}
		});
	if (nearest.Body == INDEX_NONE)
	{
		return false;
	}
	FillHit(outHit, nearest, posed, start.GetTranslation(), end, params);
	return true;
}

bool FPhysScene::SweepMulti(TArray<FHitResult>& outHits, TArrayView<const FCollisionPart> shape, const FTransform& start,
	const FVector& end, const FCollisionFilter& filter, const FCollisionQueryParams& params) const
{
	outHits.Reset();
	if (shape.IsEmpty())
	{
		return false;
	}
	const FQueryShape posed(shape, start);
	const FVector way = end - start.GetTranslation();
	TArray<FFound, TInlineAllocator<16>> all;
	float nearestBlock = 2.f;
	double limit = 1;
	Tree->ForEachOnWay(posed.Bounds, way, limit,
		[&](int32 body)
		{
			ECollisionResponse response;
			FFound found;
			if (IsWanted(Bodies[body], filter, params, response) && SweepBody(body, posed, way, found) &&
				(params.bFindInitialOverlaps || found.Impact.Depth == 0))
			{
				found.Response = response;
				all.Add(found);
				if (response == ECR_Block && found.Time < nearestBlock)
				{
					nearestBlock = found.Time;
					limit = filter.FindsAll() ? limit : __builtin_nextafterf(found.Time, 2.f);
				}
			}
		});
	if (!filter.FindsAll())
	{
		all.RemoveAllSwap([nearestBlock](const FFound& found) { return found.Time > nearestBlock; });
	}
	all.Sort([this](const FFound& a, const FFound& b) { return IsBefore(a, b); });
	outHits.SetNum(all.Num());
	for (int32 i = 0; i < all.Num(); ++i)
	{
		FillHit(outHits[i], all[i], posed, start.GetTranslation(), end, params);
	}
	return nearestBlock <= 1.f;
}

bool FPhysScene::OverlapMulti(TArray<FOverlapResult>& outOverlaps, TArrayView<const FCollisionPart> shape,
	const FTransform& transform, const FCollisionFilter& filter, const FCollisionQueryParams& params) const
{
	struct FOverlap
	{
		uint64 Number;
		int32 Body;
		ECollisionResponse Response;
	};
	const FQueryShape posed(shape, transform);
	TArray<FOverlap, TInlineAllocator<64>> all;
	Tree->ForEachIn(posed.Bounds, params.MobilityType == EQueryMobilityType::Dynamic,
		[&](int32 body)
		{
			ECollisionResponse response;
			if (IsWanted(Bodies[body], filter, params, response) && OverlapBody(body, posed))
			{
				all.Add({Bodies[body].Number, body, response});
			}
			return true;
		});
	all.Sort([](const FOverlap& a, const FOverlap& b) { return a.Number < b.Number; });
	outOverlaps.Reset(all.Num());
	for (const FOverlap& overlap : all)
	{
		const FSceneBody& body = Bodies[overlap.Body];
		FOverlapResult& result = outOverlaps.AddDefaulted_GetRef();
		result.OverlapObjectHandle = body.Instance->GetOwnerHandle();
		result.Component = body.Instance->GetWeakOwnerComponent();
		result.ItemIndex = body.Item;
		result.bBlockingHit = overlap.Response == ECR_Block;
	}
	return !outOverlaps.IsEmpty();
}

bool FPhysScene::OverlapTest(TArrayView<const FCollisionPart> shape, const FTransform& transform, const FCollisionFilter& filter,
	const FCollisionQueryParams& params, ECollisionResponse least) const
{
	const FQueryShape posed(shape, transform);
	bool found = false;
	Tree->ForEachIn(posed.Bounds, params.MobilityType == EQueryMobilityType::Dynamic,
		[&](int32 body)
		{
			ECollisionResponse response;
			found = IsWanted(Bodies[body], filter, params, response) && response >= least && OverlapBody(body, posed);
			return !found;
		});
	return found;
}

bool FPhysScene::SweepBody(
	int32 body, FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start, const FVector& end) const
{
	const FQueryShape posed(shape, start);
	FFound found;
	if (!SweepBody(body, posed, end - start.GetTranslation(), found))
	{
		outHit = FHitResult(start.GetTranslation(), end);
		return false;
	}
	FillHit(outHit, found, posed, start.GetTranslation(), end, FCollisionQueryParams::DefaultQueryParam);
	return true;
}

bool FPhysScene::OverlapBody(int32 body, TArrayView<const FCollisionPart> shape, const FTransform& transform) const
{
	return OverlapBody(body, FQueryShape(shape, transform));
}

double FPhysScene::GetNearestPoint(int32 index, const FVector& place, FVector& outPoint) const
{
	const FSceneBody& body = Bodies[index];
	double nearest = DBL_MAX;
	outPoint = place;
	if (const FHeightField* const ground = body.Geometry->GetHeightField())
	{
		nearest = FindNearestGround(place, *ground, body.Transform, outPoint);
	}
	for (const FCollisionPart& part : body.Geometry->GetParts())
	{
		FPosedHull hull;
		const FConvex solid(part, body.Transform, hull);
		const FCoreDistance apart = GetCoreDistance(FConvex(place), solid);
		const double distance = FMath::Max(apart.Distance - solid.Radius, 0.);
		if (distance < nearest)
		{
			nearest = distance;
			outPoint = distance > 0 ? apart.OnSecond + apart.Normal * solid.Radius : place;
		}
	}
	return nearest;
}

void FPhysScene::StartSimulating(FBodyInstance& instance, TArrayView<const int32> bodies)
{
	CheckMayChange();
	Simulation->Add(instance, bodies);
}

void FPhysScene::StopSimulating(FBodyInstance& instance)
{
	CheckMayChange();
	Simulation->Remove(instance);
}

void FPhysScene::SetTarget(UPrimitiveComponent* component, FName bone, const FRigidBodyState& state)
{
	Targets.Add({component, bone, state});
}

void FPhysScene::Simulate(float deltaSeconds, double gravityZ, double longestRealTime)
{
	const TArray<FTarget> targets = MoveTemp(Targets);
	Targets.Reset();
	for (const FTarget& target : targets)
	{
		if (UPrimitiveComponent* const component = target.Component.Get())
		{
			component->ApplyRigidBodyState(target.State, target.Bone);
		}
	}
	Simulation->Step(deltaSeconds, gravityZ, longestRealTime);
}

FTraceHandle FPhysScene::AskForNextFrame(FPendingOverlap question)
{
	check(IsInGameThread());
	question.Handle = {GFrameCounter, NextQuestion++};
	return Pending.Add_GetRef(MoveTemp(question)).Handle;
}

bool FPhysScene::IsPending(const FTraceHandle& handle) const
{
	return Pending.ContainsByPredicate([&](const FPendingOverlap& question) { return question.Handle == handle; });
}

void FPhysScene::AnswerPending()
{
	// Moves the queries to a local variable, because callbacks may add new ones.
	TArray<FPendingOverlap> questions = MoveTemp(Pending);
	Pending.Reset();
	for (FPendingOverlap& question : questions)
	{
		if (question.Handle.FrameNumber == GFrameCounter)
		{
			Pending.Add(MoveTemp(question));
			continue;
		}
		FOverlapDatum& datum = question.Datum;
		OverlapMulti(datum.OutOverlaps, {FCollisionPart(question.Shape)}, FTransform(datum.Rot, datum.Pos),
			FCollisionFilter(datum.TraceChannel, question.Response.CollisionResponse), question.Params);
		question.Callback.ExecuteIfBound(question.Handle, datum);
	}
}
