#pragma once

#include "Containers/Array.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Matrix.h"

class FSceneInterface;
class FSceneView;
class UMaterialInterface;
class UPrimitiveComponent;

/** Triangles that are drawn together: a range of indices with one material. */
struct FMeshBatch
{
	const UMaterialInterface* Material = nullptr;
	int32 FirstIndex = 0;
	int32 NumPrimitives = 0;
	int32 MinVertexIndex = 0;
	int32 MaxVertexIndex = 0;
	bool ReverseCulling = false;
	bool bCanApplyViewModeOverrides = true;
};

/**
 * Copy of a component's data for drawing. Other threads can use it while the game thread changes the component.
 *
 * Nothing is drawn, so only classes that pass data to worker threads or create their own triangles have a proxy. It is destroyed at the end
 * of a frame, but never while a thread holds an FGCScopeGuard.
 */
class ENGINE_API FPrimitiveSceneProxy
{
public:
	explicit FPrimitiveSceneProxy(const UPrimitiveComponent* component);
	virtual ~FPrimitiveSceneProxy() = default;
	FPrimitiveSceneProxy(const FPrimitiveSceneProxy&) = delete;

	FSceneInterface& GetScene() const { return *Scene; }
	bool IsLocalToWorldDeterminantNegative() const { return LocalToWorld.Determinant() < 0; }
	const FBoxSphereBounds& GetBounds() const { return Bounds; }

	/** Called right after the proxy was created. */
	virtual void CreateRenderThreadResources() {}
	virtual void DestroyRenderThreadResources() {}
	virtual void DrawStaticElements(TArray<FMeshBatch>& outBatches) const {}
	virtual void GetDynamicMeshElements(const FSceneView* view, TArray<FMeshBatch>& outBatches) const {}

private:
	FSceneInterface* Scene;
	FMatrix LocalToWorld;
	FBoxSphereBounds Bounds;
	bool bCastShadow;
};
