#pragma once

#include "Decor/Signs/QPBuildableSignBase.h"
#include "Decor/Signs/QPSignPixelInstanceManager.h"
#include "QPBuildablePixelSign.generated.h"

/**
 * A sign made of pixels, which players paint one by one with the paint gun.
 *
 * Pixels are numbered row by row. In the sign's local space, the first pixel is at the left end of the bottom row. A client shows what its
 * player has painted immediately. If the server does not confirm these pixels, the client shows the server's colors again.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePixelSign : public AQPBuildableSignBase
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	int32 GetLinearSize() const { return int32(mPixelDimensions.X * mPixelDimensions.Y); }
	FVector2D GetPixelDimensions() const { return mPixelDimensions; }
	float GetPixelSize() const { return mPixelSize; }
	UStaticMesh* GetPixelMesh() const { return mPixelMesh; }
	/** Returns the color that is shown now. On clients, the server may not have confirmed it yet. */
	FLinearColor GetColorOfPixel(int32 index) const;
	void SetPixelColor(int32 index, const FLinearColor& color);
	/** Returns the pixel at this location. For a location beside the sign, returns the nearest pixel. */
	int32 GetIndexOfHitPixel(const FVector& location) const;
	/** World transform of the pixel's mesh. */
	FTransform GetPixelTransform(int32 index) const;

	bool IsColorApplicationDeferred() override { return true; }
	bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) override;
	void ApplyDeferredColorToBuildable(const FVector& hitLocation, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch,
		AQPPlayerController* playerController) override;

	// Used by UQPSignPixelInstanceManager, which draws the sign

	UQPSignPixelInstanceManager::FSignHandle& GetSignHandle() { return mSignHandle; }
	void SetPixelInstanceManager(UQPSignPixelInstanceManager* manager) { mPixelInstanceManager = manager; }
	UQPSignPixelInstanceManager* GetPixelInstanceManager() const { return mPixelInstanceManager; }

protected:
	/** Number of pixel columns and pixel rows. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mPixelDimensions = FVector2D::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	float mPixelSize = 0.f;
	/** The mesh must have its origin in the middle of its lower edge. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mPixelMesh;

private:
	static constexpr int32 Channels = 3;

	/** Registers the sign with the sign subsystem. Clients try again each frame until the subsystem exists. */
	void Appear();
	UFUNCTION()
	void OnRep_ColorArray();
	void ShowPixel(int32 index);
	/** Discards painted pixels that the server has not confirmed in time. */
	void ForgetPaintedPixels();
	FColor GetKeptColor(int32 index) const;

	UPROPERTY()
	TObjectPtr<UQPSignPixelInstanceManager> mPixelInstanceManager;
	/** Red, green and blue of each pixel. Missing values count as 0. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ColorArray)
	TArray<uint8> mColorArray;
	/** Client only: colors of pixels that the local player has painted, and that the server has not confirmed yet. */
	TMap<int32, FColor> mPaintedPixels;
	FTimerHandle mPaintedPixelsTimer;
	UQPSignPixelInstanceManager::FSignHandle mSignHandle;
};
