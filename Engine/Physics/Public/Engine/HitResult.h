#pragma once

#include "Containers/ContainersFwd.h"
#include "Engine/ActorInstanceHandle.h"
#include "Math/Vector.h"
#include "UObject/NameTypes.h"
#include "HitResult.generated.h"

class UPhysicalMaterial;
class UPrimitiveComponent;

/**
 * Result of a trace or sweep.
 *
 * Does not keep any objects alive, so it can be copied, stored, changed and replicated. If nothing was hit, Time is 1, and TraceStart and
 * TraceEnd are set.
 */
USTRUCT()
struct ENGINE_API FHitResult
{
	GENERATED_BODY()

	/** Fraction of the path at which the shape stopped, from 0 to 1. */
	UPROPERTY()
	float Time = 1.f;
	UPROPERTY()
	float Distance = 0.f;
	/** Location of the shape's center when it hit the body. For line traces, equal to ImpactPoint. */
	UPROPERTY()
	FVector Location;
	/** Point where the shape touches the body. */
	UPROPERTY()
	FVector ImpactPoint;
	/** Unit vector that points away from the hit body, toward the shape. */
	UPROPERTY()
	FVector Normal;
	/** Normal of the face that was hit. */
	UPROPERTY()
	FVector ImpactNormal;
	UPROPERTY()
	FVector TraceStart;
	UPROPERTY()
	FVector TraceEnd;
	/** If the query started inside the body: distance that the shape has to move along Normal to leave it. */
	UPROPERTY()
	float PenetrationDepth = 0.f;
	/** Index of the instance or body within the component. */
	UPROPERTY()
	int32 Item = INDEX_NONE;
	UPROPERTY()
	FName BoneName;
	UPROPERTY()
	FActorInstanceHandle HitObjectHandle;
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Component;
	/** Only set if FCollisionQueryParams::bReturnPhysicalMaterial was true. */
	UPROPERTY()
	TWeakObjectPtr<UPhysicalMaterial> PhysMaterial;
	UPROPERTY()
	bool bBlockingHit = false;
	UPROPERTY()
	bool bStartPenetrating = false;

	FHitResult() = default;
	explicit FHitResult(float time) : Time(time) {}
	explicit FHitResult(EForceInit) {}
	FHitResult(const FVector& start, const FVector& end) : TraceStart(start), TraceEnd(end) {}
	FHitResult(AActor* actor, UPrimitiveComponent* component, const FVector& location, const FVector& normal);

	void Init() { *this = FHitResult(); }
	void Init(const FVector& start, const FVector& end) { *this = FHitResult(start, end); }
	void Reset(float time = 1.f, bool preserveTraceData = true);

	AActor* GetActor() const { return HitObjectHandle.FetchActor(); }
	UPrimitiveComponent* GetComponent() const;
	/** Returns true if the shape was stopped on its way. Returns false if it already overlapped a body at the start. */
	bool IsValidBlockingHit() const { return bBlockingHit && !bStartPenetrating; }
	/** Returns null if none of the hits is blocking. */
	static FHitResult* GetFirstBlockingHit(TArray<FHitResult>& hits);
	/** Returns the hit as the other component would report it: with reversed normals. */
	static FHitResult GetReversedHit(const FHitResult& hit);
	FString ToString() const;
};
