#pragma once

#include "Containers/Array.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Matrix.h"

class FSceneInterface;
class FSceneView;
class UMaterialInterface;
class UPrimitiveComponent;

/** Part of a mesh that is drawn with one material. Consists of a range in the index buffer. */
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
 * Copy of a component's data. Worker threads can read it while the game thread changes the component.
 *
 * Only components that pass data to worker threads or create their own triangles have a proxy. An unused proxy is destroyed at the end of
 * the frame, or later if a thread holds an FGCScopeGuard.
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

	/** Called after the constructor, before worker threads can use the proxy. */
	virtual void CreateRenderThreadResources() {}
	virtual void DestroyRenderThreadResources() {}
	virtual void DrawStaticElements(TArray<FMeshBatch>& outBatches) const {}
	virtual void GetDynamicMeshElements(const FSceneView* view, TArray<FMeshBatch>& outBatches) const {}

private:
	FSceneInterface* Scene;
	FMatrix LocalToWorld;
	FBoxSphereBounds Bounds;
};
