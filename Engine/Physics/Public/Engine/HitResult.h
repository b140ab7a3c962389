#pragma once

#include "Containers/ContainersFwd.h"
#include "Engine/ActorInstanceHandle.h"
#include "Math/Vector.h"
#include "UObject/NameTypes.h"
#include "HitResult.generated.h"

class UPhysicalMaterial;
class UPrimitiveComponent;

/**
 * Where a trace or a sweep met something.
 *
 * Free to copy, keep, edit and send: it holds nothing alive. After a miss it has Time 1 and both ends of the way.
 */
USTRUCT()
struct ENGINE_API FHitResult
{
	GENERATED_BODY()

	/** Where the shape's centre stopped, as a fraction of the way. */
	UPROPERTY()
	float Time = 1.f;
	UPROPERTY()
	float Distance = 0.f;
	/** The shape's centre where it stopped; for a line the same as ImpactPoint. */
	UPROPERTY()
	FVector Location;
	/** Where the two touch. */
	UPROPERTY()
	FVector ImpactPoint;
	/** From the contact to the shape's centre. When it began inside: the way out of the body. */
	UPROPERTY()
	FVector Normal;
	/** Of the face that was met. */
	UPROPERTY()
	FVector ImpactNormal;
	UPROPERTY()
	FVector TraceStart;
	UPROPERTY()
	FVector TraceEnd;
	/** How far out it is, when the query began inside. */
	UPROPERTY()
	float PenetrationDepth = 0.f;
	/** Which of a component's instances or bodies. */
	UPROPERTY()
	int32 Item = INDEX_NONE;
	UPROPERTY()
	FName BoneName;
	UPROPERTY()
	FActorInstanceHandle HitObjectHandle;
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Component;
	/** Only when asked for. */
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
	/** Whether something stopped the shape on its way, and not already at the start. */
	bool IsValidBlockingHit() const { return bBlockingHit && !bStartPenetrating; }
	/** Null when none blocks. */
	static FHitResult* GetFirstBlockingHit(TArray<FHitResult>& hits);
	/** The same hit as the other component sees it. */
	static FHitResult GetReversedHit(const FHitResult& hit);
	FString ToString() const;
};
