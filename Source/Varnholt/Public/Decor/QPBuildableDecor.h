#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableDecor.generated.h"

/** A shape that only looks good. Which one, its descriptor says. */
UCLASS()
class VARNHOLT_API AQPBuildableDecor : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableDecor();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UStaticMesh* GetDecorMesh() const { return mDecorMesh; }
	/** Before it begins to play. */
	UFUNCTION(BlueprintCallable)
	void SetDecorMesh(UStaticMesh* mesh) { mDecorMesh = mesh; }

private:
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UStaticMesh> mDecorMesh;
};
