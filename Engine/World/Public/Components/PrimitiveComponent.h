#pragma once

#include "CollisionShape.h"
#include "Components/SceneComponent.h"
#include "Engine/HitResult.h"
#include "PhysicsEngine/BodyInstance.h"
#include "Templates/Atomic.h"
#include "Templates/UniquePtr.h"
#include "PrimitiveComponent.generated.h"

class AController;
class APawn;
class FCollisionGeometry;
class FOverlapList;
class FPrimitiveSceneProxy;
class UBodySetup;
class UMaterialInstanceDynamic;
class UMaterialInterface;
class UPhysicalMaterial;
struct FCollisionQueryParams;
struct FCollisionResponseParams;
struct FOverlapKey;
struct FOverlapResult;

/** One body that this component overlaps now. */
struct ENGINE_API FOverlapInfo
{
	FOverlapInfo() = default;
	explicit FOverlapInfo(UPrimitiveComponent* component, int32 bodyIndex = INDEX_NONE);
	explicit FOverlapInfo(const FHitResult& sweepResult);

	int32 GetBodyIndex() const { return OverlapInfo.Item; }
	bool operator==(const FOverlapInfo& other) const
	{
		return OverlapInfo.Component == other.OverlapInfo.Component && OverlapInfo.Item == other.OverlapInfo.Item;
	}

	/** True when a swept move ran into the other; then the hit is filled. */
	bool bFromSweep = false;
	FHitResult OverlapInfo;
};

/** Whether a character may step up onto a component, or stand on it. */
enum ECanBeCharacterBase : int
{
	ECB_No,
	ECB_Yes,
	ECB_Owner,
	ECB_MAX
};

/** How a component's surface counts for navigation when its collision does not say it. */
UENUM()
namespace EHasCustomNavigableGeometry
{
	enum Type : int
	{
		No,
		Yes,
		/** Counts although it has no collision. */
		EvenIfNotCollidable,
		DontExport
	};
}

UENUM()
enum class ERendererStencilMask : uint8
{
	ERSM_Default,
	ERSM_255,
	ERSM_1,
	ERSM_2,
	ERSM_4,
	ERSM_8,
	ERSM_16,
	ERSM_32,
	ERSM_64,
	ERSM_128
};

/** Floats that a component hands to its materials, by place; gaps read 0. */
USTRUCT()
struct FCustomPrimitiveData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<float> Data;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_SixParams(FComponentBeginOverlapSignature, UPrimitiveComponent*, OverlappedComponent, AActor*,
	OtherActor, UPrimitiveComponent*, OtherComp, int32, OtherBodyIndex, bool, bFromSweep, const FHitResult&, SweepResult);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_FourParams(FComponentEndOverlapSignature, UPrimitiveComponent*, OverlappedComponent, AActor*,
	OtherActor, UPrimitiveComponent*, OtherComp, int32, OtherBodyIndex);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_FiveParams(FComponentHitSignature, UPrimitiveComponent*, HitComponent, AActor*, OtherActor,
	UPrimitiveComponent*, OtherComp, FVector, NormalImpulse, const FHitResult&, Hit);

/**
 * A component with a shape: it collides, and it is seen.
 *
 * Its collision and bodies are the physics area's concern, its picture the visuals area's; both keep their state here.
 */
UCLASS(Abstract)
class ENGINE_API UPrimitiveComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UPrimitiveComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UPrimitiveComponent() override;

	// Collision settings, effective at once, before registration too.

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	/** "None" as long as the actor's collision is off. */
	ECollisionEnabled::Type GetCollisionEnabled() const override;
	void SetCollisionProfileName(FName profile, bool updateOverlaps = true);
	FName GetCollisionProfileName() const { return BodyInstance.GetCollisionProfileName(); }
	void SetCollisionObjectType(ECollisionChannel channel);
	ECollisionChannel GetCollisionObjectType() const override { return BodyInstance.GetObjectType(); }
	void SetCollisionResponseToChannel(ECollisionChannel channel, ECollisionResponse response);
	void SetCollisionResponseToAllChannels(ECollisionResponse response);
	const FCollisionResponseContainer& GetCollisionResponseToChannels() const { return BodyInstance.GetResponseToChannels(); }
	void SetPhysMaterialOverride(UPhysicalMaterial* material);
	void SetCanEverAffectNavigation(bool relevant) { bCanEverAffectNavigation = relevant; }
	void SetCustomNavigableGeometry(EHasCustomNavigableGeometry::Type mode) { CustomNavigableGeometry = mode; }

	// Shape.

	virtual UBodySetup* GetBodySetup() { return nullptr; }
	/** What the body is made of, before the component's scale; null when it has no shape. */
	virtual TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const;
	virtual FCollisionShape GetCollisionShape(float inflation = 0.f) const;
	virtual void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const;
	/** False without a body; 0 inside and on the surface. */
	virtual bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const;
	/** Negative without a body. */
	float GetClosestPointOnCollision(const FVector& point, FVector& outPoint, FName bone = NAME_None) const;
	virtual bool LineTraceComponent(
		FHitResult& outHit, const FVector& start, const FVector& end, const FCollisionQueryParams& params);
	virtual bool SweepComponent(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
		const FCollisionShape& shape, bool traceComplex = false);
	bool OverlapComponent(const FVector& position, const FQuat& rotation, const FCollisionShape& shape) const;
	/** What this component's own moves use. */
	virtual void InitSweepCollisionParams(FCollisionQueryParams& outParams, FCollisionResponseParams& outResponse) const;

	// Overlaps: events for begin and end, and what overlaps now.

	void SetGenerateOverlapEvents(bool generate);
	bool GetGenerateOverlapEvents() const { return bGenerateOverlapEvents; }
	const TArray<FOverlapInfo>& GetOverlapInfos() const;
	/** Each actor once. */
	void GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter = nullptr) const;
	void GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const;
	void IgnoreActorWhenMoving(AActor* actor, bool ignore);
	void IgnoreComponentWhenMoving(UPrimitiveComponent* component, bool ignore);

	UPROPERTY(BlueprintAssignable)
	FComponentBeginOverlapSignature OnComponentBeginOverlap;
	UPROPERTY(BlueprintAssignable)
	FComponentEndOverlapSignature OnComponentEndOverlap;
	UPROPERTY(BlueprintAssignable)
	FComponentHitSignature OnComponentHit;

	// Simulated bodies: they fall, collide and come to rest. All bodies of a component move as one.

	/** One that begins to move by itself leaves its parent, and keeps its place. */
	virtual void SetSimulatePhysics(bool simulate);
	bool IsSimulatingPhysics(FName bone = NAME_None) const override;
	FVector GetComponentVelocity() const override;
	virtual FBodyInstance* GetBodyInstance(FName bone = NAME_None, bool getWelded = true, int32 index = INDEX_NONE) const;
	virtual void SetPhysicsLinearVelocity(FVector velocity, bool addToCurrent = false, FName bone = NAME_None);
	FVector GetPhysicsLinearVelocity(FName bone = NAME_None) const;
	virtual void SetAllPhysicsLinearVelocity(FVector velocity, bool addToCurrent = false);
	void SetPhysicsAngularVelocityInRadians(FVector velocity, bool addToCurrent = false, FName bone = NAME_None);
	void SetPhysicsAngularVelocityInDegrees(FVector velocity, bool addToCurrent = false, FName bone = NAME_None);
	FVector GetPhysicsAngularVelocityInRadians(FName bone = NAME_None) const;
	FVector GetPhysicsAngularVelocityInDegrees(FName bone = NAME_None) const;
	/** Changes the speed at once. */
	virtual void AddImpulse(FVector impulse, FName bone = NAME_None, bool velocityChange = false);
	virtual void AddImpulseAtLocation(FVector impulse, FVector location, FName bone = NAME_None);
	virtual void AddRadialImpulse(
		FVector origin, float radius, float strength, ERadialImpulseFalloff falloff, bool velocityChange = false);
	/** Acts for one step. */
	virtual void AddForce(FVector force, FName bone = NAME_None, bool accelerationChange = false);
	void SetMassOverrideInKg(FName bone = NAME_None, float kilograms = 1.f, bool overrideMass = true);
	virtual float GetMass() const;
	FVector GetCenterOfMass(FName bone = NAME_None) const;
	void SetCenterOfMass(FVector offset, FName bone = NAME_None);
	void SetLinearDamping(float damping);
	float GetLinearDamping() const { return BodyInstance.LinearDamping; }
	void SetAngularDamping(float damping);
	float GetAngularDamping() const { return BodyInstance.AngularDamping; }
	void WakeRigidBody(FName bone = NAME_None);
	void PutRigidBodyToSleep(FName bone = NAME_None);
	/** False without a body. */
	bool GetRigidBodyState(FRigidBodyState& outState, FName bone = NAME_None);
	/** The body is moved there in a later step; unknown bones and non-finite values are dropped. */
	void SetRigidBodyReplicatedTarget(FRigidBodyState& state, FName bone = NAME_None);

	// Characters on it.

	virtual bool CanCharacterStepUp(APawn* pawn) const;
	ECanBeCharacterBase CanCharacterStepUpOn = ECB_Yes;

	// Materials.

	virtual int32 GetNumMaterials() const { return 0; }
	virtual UMaterialInterface* GetMaterial(int32 slot) const { return nullptr; }
	virtual void SetMaterial(int32 slot, UMaterialInterface* material) {}
	virtual void SetMaterialByName(FName slot, UMaterialInterface* material) {}
	/** A dynamic instance of the slot's material (or of `source`), put into the slot. */
	UMaterialInstanceDynamic* CreateDynamicMaterialInstance(
		int32 slot, UMaterialInterface* source = nullptr, FName name = NAME_None);

	// Data for materials. Registering again never resets them.

	void SetCustomPrimitiveDataFloat(int32 index, float value);
	void SetCustomPrimitiveDataVector3(int32 index, FVector value);
	void SetCustomPrimitiveDataVector4(int32 index, FVector4 value);
	void SetDefaultCustomPrimitiveDataFloat(int32 index, float value);
	const FCustomPrimitiveData& GetCustomPrimitiveData() const { return CustomPrimitiveDataInternal; }
	const FCustomPrimitiveData& GetDefaultCustomPrimitiveData() const { return CustomPrimitiveData; }

	// Being seen. Seconds of the world's time; a component never drawn answers a time long past. Any thread may ask.

	/** What the world's scene knows (SceneInterface.h), or what was set, if that is later. */
	virtual float GetLastRenderTime() const;
	/** For tests and tools: it was drawn then. */
	void SetLastRenderTime(float time) { LastRenderTime.Store(time, EMemoryOrder::Relaxed); }
	bool WasRecentlyRendered(float tolerance = 0.2f) const;
	/**
	 * Asked of a component that counts as drawn in a frame; when true, `ReportVisibility` is called.
	 *
	 * Only those are asked that answer true in their class's default object, or when they are registered.
	 */
	virtual bool ShouldReportVisibility() const { return false; }
	virtual void ReportVisibility() {}
	/** Whether it could be drawn, for any thread. */
	bool IsVisible() const override;
	/** The picture's data for the render side, which worker threads may write; null when nothing is drawn. */
	virtual FPrimitiveSceneProxy* CreateSceneProxy() { return nullptr; }
	/** Null without a render state. Any thread; one that holds an FGCScopeGuard may go on using what it got. */
	FPrimitiveSceneProxy* GetSceneProxy() const { return SceneProxy.Load(EMemoryOrder::Acquire); }

	// Drawing settings: kept, and read back.

	void SetRenderInMainPass(bool render) { bRenderInMainPass = render; }
	void SetRenderInDepthPass(bool render) { bRenderInDepthPass = render; }
	void SetRenderCustomDepth(bool render);
	void SetCustomDepthStencilValue(int32 value);
	void SetCustomDepthStencilWriteMask(ERendererStencilMask mask);
	void SetCastShadow(bool cast);
	void SetCastHiddenShadow(bool cast) { bCastHiddenShadow = cast; }
	void SetAffectDistanceFieldLighting(bool affect) { bAffectDistanceFieldLighting = affect; }
	void SetOwnerNoSee(bool noSee) { bOwnerNoSee = noSee; }
	void SetOnlyOwnerSee(bool onlyOwner) { bOnlyOwnerSee = onlyOwner; }
	/** 0 = unlimited. */
	void SetCullDistance(float distance);
	void SetCachedMaxDrawDistance(float distance) { CachedMaxDrawDistance = distance; }
	/** Whether it is drawn even where something seems to hide it. */
	virtual bool ShouldIgnoreOcclusionChecks() const { return false; }

	void OnActorEnableCollisionChanged() override;
	bool ShouldCreatePhysicsState() const override;
	bool HasValidPhysicsState() const override { return BodyInstance.IsValidBodyInstance(); }
	bool ShouldCreateRenderState() const override;

	UPROPERTY()
	FBodyInstance BodyInstance;

	UPROPERTY()
	float MinDrawDistance = 0.f;
	UPROPERTY()
	float LDMaxDrawDistance = 0.f;
	UPROPERTY()
	float CachedMaxDrawDistance = 0.f;
	UPROPERTY()
	int32 CustomDepthStencilValue = 0;
	UPROPERTY()
	ERendererStencilMask CustomDepthStencilWriteMask = ERendererStencilMask::ERSM_Default;
	UPROPERTY()
	uint8 CastShadow : 1 = true;
	UPROPERTY()
	uint8 bCastHiddenShadow : 1 = false;
	UPROPERTY()
	uint8 bAffectDistanceFieldLighting : 1 = true;
	UPROPERTY()
	uint8 bAffectDynamicIndirectLighting : 1 = true;
	UPROPERTY()
	uint8 bRenderInMainPass : 1 = true;
	UPROPERTY()
	uint8 bRenderInDepthPass : 1 = true;
	UPROPERTY()
	uint8 bRenderCustomDepth : 1 = false;
	UPROPERTY()
	uint8 bReceivesDecals : 1 = true;
	UPROPERTY()
	uint8 bOwnerNoSee : 1 = false;
	UPROPERTY()
	uint8 bOnlyOwnerSee : 1 = false;
	UPROPERTY()
	uint8 bUseAsOccluder : 1 = true;
	UPROPERTY()
	uint8 bReturnMaterialOnMove : 1 = false;
	UPROPERTY()
	uint8 bTraceComplexOnMove : 1 = false;

protected:
	void OnRegister() override;
	void OnUnregister() override;
	void OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport = ETeleportType::None) override;
	bool MoveComponentImpl(const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, uint32 moveFlags,
		ETeleportType teleport) override;
	void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) override;
	void OnCreatePhysicsState() override;
	void OnDestroyPhysicsState() override;
	/** Bodies in the scene: one, unless a component has instances. */
	virtual void CreateBodies();
	virtual void DestroyBodies();
	virtual void MoveBodies();
	/** The bodies that move as one when the component simulates. */
	virtual void GetBodies(TArray<int32>& outBodies) const;
	/** Where the component is, as its bodies stand. */
	virtual FTransform GetTransformFromBodies() const;
	virtual void MoveSingleBody(FBodyInstance& body, const FTransform& transform);
	void ApplyRigidBodyState(const FRigidBodyState& state, FName bone);
	/** Goes where the bodies have gone by themselves. */
	void FollowBodies();
	/** Lets the bodies move by themselves, or stops them, as the settings have it. */
	void UpdateSimulation();
	void CreateRenderState_Concurrent() override;
	void DestroyRenderState_Concurrent() override;
	void OnVisibilityChanged() override;
	void OnHiddenInGameChanged() override;

	UPROPERTY()
	uint8 bGenerateOverlapEvents : 1 = true;
	UPROPERTY()
	TEnumAsByte<EHasCustomNavigableGeometry::Type> CustomNavigableGeometry = EHasCustomNavigableGeometry::No;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AActor>> MoveIgnoreActors;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UPrimitiveComponent>> MoveIgnoreComponents;

	// Overlaps (ComponentOverlaps.cpp in physics)

	/** Both enter a pair in the lists of both sides, or take it out, and tell both. Called on the side that has a single body. */
	void BeginOverlap(const FOverlapInfo& overlap, bool doNotifies);
	void EndOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies);
	void EndAllOverlaps(bool doNotifies);
	bool TakesPartInOverlaps() const;
	/** What it overlaps now; made with the first pair. */
	TUniquePtr<FOverlapList> Overlaps;

private:
	friend class FBodySimulation;
	friend class FPhysScene;
	friend class UInstancedStaticMeshComponent;
	friend struct FBodyInstance;

	using FOverlapKeys = TArray<FOverlapKey, TInlineAllocator<16>>;
	void FindOverlapChanges(FOverlapKeys& outBegun, FOverlapKeys& outEnded) const;
	/** Tells the listeners of this side, unless they know it or the pair has ended meanwhile. */
	void TellBeginOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies);
	void OnCollisionSettingsChanged();
	/** Tells both sides of a move that something stopped. */
	void DispatchBlockingHit(const FHitResult& hit);

	/** Whether it could be drawn has changed, perhaps: keeps what the scene knew until now. */
	void UpdateDrawable();
	/** Values that were never set are the defaults. */
	void TakeOverDefaultPrimitiveData();
	void SetCustomPrimitiveDataValues(int32 index, TArrayView<const float> values);
	void SetDefaultCustomPrimitiveDataValues(int32 index, TArrayView<const float> values);

	/** Start values; what was set since stands in the second one. */
	UPROPERTY()
	FCustomPrimitiveData CustomPrimitiveData;
	UPROPERTY()
	FCustomPrimitiveData CustomPrimitiveDataInternal;

	// Written on the game thread, read on any.

	TAtomic<FPrimitiveSceneProxy*> SceneProxy = nullptr;
	TAtomic<float> LastRenderTime = -1000.f;
	/** The scene's views up to this number did not show it. */
	TAtomic<uint32> NumViewsBefore = 0;
	/** Registered, and hidden by nobody. */
	TAtomic<bool> bIsDrawable = false;

	/** The scene asks it each time it is seen. */
	bool bReportsVisibility = false;

	friend class FSceneInterface;
};
