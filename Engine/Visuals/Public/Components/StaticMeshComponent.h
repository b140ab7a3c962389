#pragma once

#include "Components/MeshComponent.h"
#include "StaticMeshComponent.generated.h"

class UStaticMesh;

/** Shows a static mesh, and collides in its shapes. */
UCLASS()
class ENGINE_API UStaticMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** False when it is the same mesh. */
	virtual bool SetStaticMesh(UStaticMesh* mesh);
	UStaticMesh* GetStaticMesh() const { return StaticMesh; }
	UBodySetup* GetBodySetup() override;

private:
	UPROPERTY(Replicated)
	TObjectPtr<UStaticMesh> StaticMesh;
};
