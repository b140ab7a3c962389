#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableDecor.generated.h"

/** A decorative shape. Its descriptor defines the mesh. */
UCLASS()
class VARNHOLT_API AQPBuildableDecor : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableDecor();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UStaticMesh* GetDecorMesh() const { return mDecorMesh; }
	/** Has to be called before BeginPlay. */
	UFUNCTION(BlueprintCallable)
	void SetDecorMesh(UStaticMesh* mesh) { mDecorMesh = mesh; }

private:
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UStaticMesh> mDecorMesh;
};
