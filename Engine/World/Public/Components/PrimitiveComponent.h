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

/** An overlap of a component: the other component, and the index of its overlapped body. */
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

	/** True if the overlap began in a sweep. Otherwise, OverlapInfo contains only the component and its body. */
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

/** Whether a component's surface is part of the navigation data. */
UENUM()
namespace EHasCustomNavigableGeometry
{
	enum Type : int
	{
		No,
		Yes,
		/** Part of the navigation data even without collision. */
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

/** Numbers that a component passes to its materials, by index. Numbers that were never set are 0. */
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

/** A component with a shape, which can collide and be drawn. Engine/Physics implements collision, Engine/Visuals drawing. */
UCLASS(Abstract)
class ENGINE_API UPrimitiveComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UPrimitiveComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UPrimitiveComponent() override;

	// Collision settings. They take effect immediately and can also be set before registration.

	void SetCollisionEnabled(ECollisionEnabled::Type enabled);
	/** Returns NoCollision while the collision of the whole actor is switched off. */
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

	virtual UBodySetup* GetBodySetup() { return nullptr; }
	/** Returns the shape of the body, without the component's scale. Null if the component has no shape. */
	virtual TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const;
	virtual FCollisionShape GetCollisionShape(float inflation = 0.f) const;
	virtual void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const;
	/** Returns false if the component has no body. The distance is 0 for points inside the body. */
	virtual bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const;
	/** Returns the distance to the body, or a negative value if the component has no body. */
	float GetClosestPointOnCollision(const FVector& point, FVector& outPoint, FName bone = NAME_None) const;
	virtual bool LineTraceComponent(
		FHitResult& outHit, const FVector& start, const FVector& end, const FCollisionQueryParams& params);
	virtual bool SweepComponent(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
		const FCollisionShape& shape, bool traceComplex = false);
	bool OverlapComponent(const FVector& position, const FQuat& rotation, const FCollisionShape& shape) const;
	/** Sets the parameters of the collision queries that are made when the component itself moves with a sweep. */
	virtual void InitSweepCollisionParams(FCollisionQueryParams& outParams, FCollisionResponseParams& outResponse) const;

	void SetGenerateOverlapEvents(bool generate);
	bool GetGenerateOverlapEvents() const { return bGenerateOverlapEvents; }
	const TArray<FOverlapInfo>& GetOverlapInfos() const;
	/** Lists an actor only once, even if several of its components overlap. */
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

	// Simulated bodies. All bodies of a component move together, like one rigid body.

	/** A component that starts to simulate is detached from its parent and keeps its world transform. */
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
	/** Changes the velocity immediately, by `impulse` divided by the mass. If velocityChange is true, the mass is ignored. */
	virtual void AddImpulse(FVector impulse, FName bone = NAME_None, bool velocityChange = false);
	virtual void AddImpulseAtLocation(FVector impulse, FVector location, FName bone = NAME_None);
	virtual void AddRadialImpulse(
		FVector origin, float radius, float strength, ERadialImpulseFalloff falloff, bool velocityChange = false);
	/** Applies the force during the next frame. */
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
	/** Returns false if the component has no body. */
	bool GetRigidBodyState(FRigidBodyState& outState, FName bone = NAME_None);
	/** Moves the body to a state from the server in the next physics step. Ignores unknown bones and non-finite values. */
	void SetRigidBodyReplicatedTarget(FRigidBodyState& state, FName bone = NAME_None);

	virtual bool CanCharacterStepUp(APawn* pawn) const;
	ECanBeCharacterBase CanCharacterStepUpOn = ECB_Yes;

	virtual int32 GetNumMaterials() const { return 0; }
	virtual UMaterialInterface* GetMaterial(int32 slot) const { return nullptr; }
	virtual void SetMaterial(int32 slot, UMaterialInterface* material) {}
	virtual void SetMaterialByName(FName slot, UMaterialInterface* material) {}
	/** Puts a dynamic instance of `source` into the slot. If `source` is null, uses the slot's material. */
	UMaterialInstanceDynamic* CreateDynamicMaterialInstance(
		int32 slot, UMaterialInterface* source = nullptr, FName name = NAME_None);

	// Data for materials

	void SetCustomPrimitiveDataFloat(int32 index, float value);
	void SetCustomPrimitiveDataVector3(int32 index, FVector value);
	void SetCustomPrimitiveDataVector4(int32 index, FVector4 value);
	void SetDefaultCustomPrimitiveDataFloat(int32 index, float value);
	const FCustomPrimitiveData& GetCustomPrimitiveData() const { return CustomPrimitiveDataInternal; }
	const FCustomPrimitiveData& GetDefaultCustomPrimitiveData() const { return CustomPrimitiveData; }

	// Render times, in seconds of world time. Negative if the component was never drawn. Can be read on any thread.

	/**
	 * Returns when the component was last in view (see FSceneInterface::IsInView). This is only checked when this function or
	 * WasRecentlyRendered is called, so call one of them regularly.
	 */
	virtual float GetLastRenderTime() const;
	bool WasRecentlyRendered(float tolerance = 0.2f) const;
	/**
	 * Returns true if ReportVisibility has to be called while the component is drawn. If this can change later, the class's default object
	 * has to return true.
	 */
	virtual bool ShouldReportVisibility() const { return false; }
	virtual void ReportVisibility() {}
	/** Returns true if the component is registered and not hidden, even outside the player's view. Any thread. */
	bool IsVisible() const override;
	/** Creates the data for drawing. Worker threads may write to it. Null if the component draws nothing. */
	virtual FPrimitiveSceneProxy* CreateSceneProxy() { return nullptr; }
	/** Null without a render state. Any thread. The proxy stays valid while the caller holds an FGCScopeGuard. */
	FPrimitiveSceneProxy* GetSceneProxy() const { return SceneProxy.Load(EMemoryOrder::Acquire); }

	// Drawing settings. They are only stored, because the headless engine draws nothing.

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
	/** 0 means no limit. */
	void SetCullDistance(float distance);
	void SetCachedMaxDrawDistance(float distance) { CachedMaxDrawDistance = distance; }
	/** Returns true if the component is drawn even while other objects hide it. */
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
	/** Create, remove and move the bodies in the physics scene. There is one body unless the component has instances. */
	virtual void CreateBodies();
	virtual void DestroyBodies();
	virtual void MoveBodies();
	/** Returns the bodies that form one rigid body while the component simulates physics. */
	virtual void GetBodies(TArray<int32>& outBodies) const;
	/** Returns the component's transform, computed from the transforms of its bodies. */
	virtual FTransform GetTransformFromBodies() const;
	virtual void MoveSingleBody(FBodyInstance& body, const FTransform& transform);
	void ApplyRigidBodyState(const FRigidBodyState& state, FName bone);
	/** Moves the component to its simulated bodies. */
	void FollowBodies();
	/** Starts or stops the physics simulation, depending on BodyInstance.bSimulatePhysics. */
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

	// Overlaps (ComponentOverlaps.cpp in Engine/Physics)

	/** Begin or end an overlap with one body of `other`, and notify both components. This component must have only one body. */
	void BeginOverlap(const FOverlapInfo& overlap, bool doNotifies);
	void EndOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies);
	void EndAllOverlaps(bool doNotifies);
	bool TakesPartInOverlaps() const;
	/** Current overlaps. Null until the component overlaps something for the first time. */
	TUniquePtr<FOverlapList> Overlaps;

private:
	friend class FBodySimulation;
	friend class FPhysScene;
	friend class UInstancedStaticMeshComponent;
	friend struct FBodyInstance;

	using FOverlapKeys = TArray<FOverlapKey, TInlineAllocator<16>>;
	void FindOverlapChanges(FOverlapKeys& outBegun, FOverlapKeys& outEnded) const;
	/** Notifies this component's listeners that an overlap has begun, unless they were notified already or it has ended. */
	void TellBeginOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies);
	void OnCollisionSettingsChanged();
	/** Notifies both components that one of them was stopped by the other. */
	void DispatchBlockingHit(const FHitResult& hit);

	/** Updates bIsDrawable after the component was shown, hidden, registered or unregistered. */
	void UpdateDrawable();
	/** If there are more default values than current values, appends the missing ones to the current values. */
	void TakeOverDefaultPrimitiveData();
	void SetCustomPrimitiveDataValues(int32 index, TArrayView<const float> values);
	void SetDefaultCustomPrimitiveDataValues(int32 index, TArrayView<const float> values);

	/** CustomPrimitiveData holds the defaults, CustomPrimitiveDataInternal the current values. */
	UPROPERTY()
	FCustomPrimitiveData CustomPrimitiveData;
	UPROPERTY()
	FCustomPrimitiveData CustomPrimitiveDataInternal;

	// Written on the game thread, read on any thread.

	TAtomic<FPrimitiveSceneProxy*> SceneProxy = nullptr;
	/** True while the component is registered and not hidden. */
	TAtomic<bool> bIsDrawable = false;

	/** Last result of GetLastRenderTime, which writes it on any thread. */
	mutable TAtomic<float> LastRenderTime = -1000.f;
	/** True while the component is in FSceneInterface::Reporters. */
	bool bReportsVisibility = false;

	friend class FSceneInterface;
};
