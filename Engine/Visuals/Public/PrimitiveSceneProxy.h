#pragma once

#include "Containers/Array.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Matrix.h"

class FSceneInterface;
class FSceneView;
class UMaterialInterface;
class UPrimitiveComponent;

/** Triangles drawn together: a run of indices, in one material. */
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
 * The picture's side of a component: a copy that others may read and write while the game thread changes the component.
 *
 * Nothing draws, so only classes that hand data to worker threads, or build triangles of their own, make one. The engine frees it
 * at the end of a frame, never while somebody holds an FGCScopeGuard.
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

	/** Right after it was made. */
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
