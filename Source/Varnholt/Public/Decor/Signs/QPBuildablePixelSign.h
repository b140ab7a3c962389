#pragma once

#include "Decor/Signs/QPBuildableSignBase.h"
#include "Decor/Signs/QPSignPixelInstanceManager.h"
#include "QPBuildablePixelSign.generated.h"

/**
 * A sign of pixels, which players paint one by one with the paint gun.
 *
 * Pixels are numbered row by row, from the left end of the bottom row as the sign itself sees it. A player's own machine shows at once
 * what they have painted, and goes back to what the server says if that does not follow.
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
	/** As shown at this machine. */
	FLinearColor GetColorOfPixel(int32 index) const;
	void SetPixelColor(int32 index, const FLinearColor& color);
	/** Of a place on the sign, or the nearest one to a place beside it. */
	int32 GetIndexOfHitPixel(const FVector& location) const;
	/** In the world. */
	FTransform GetPixelTransform(int32 index) const;

	bool IsColorApplicationDeferred() override { return true; }
	bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) override;
	void ApplyDeferredColorToBuildable(const FVector& hitLocation, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch,
		AQPPlayerController* playerController) override;

	// For the one who draws it.

	UQPSignPixelInstanceManager::FSignHandle& GetSignHandle() { return mSignHandle; }
	void SetPixelInstanceManager(UQPSignPixelInstanceManager* manager) { mPixelInstanceManager = manager; }
	UQPSignPixelInstanceManager* GetPixelInstanceManager() const { return mPixelInstanceManager; }

protected:
	/** Across and up. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mPixelDimensions = FVector2D::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	float mPixelSize = 0.f;
	/** Its origin lies in the middle of its lower edge. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mPixelMesh;

private:
	static constexpr int32 Channels = 3;

	/** At a client, once it knows who draws pixels. */
	void Appear();
	UFUNCTION()
	void OnRep_ColorArray();
	void ShowPixel(int32 index);
	/** What the server has not confirmed in time. */
	void ForgetPaintedPixels();
	FColor GetKeptColor(int32 index) const;

	UPROPERTY()
	TObjectPtr<UQPSignPixelInstanceManager> mPixelInstanceManager;
	/** Red, green and blue of each pixel. What is missing is black. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ColorArray)
	TArray<uint8> mColorArray;
	/** Client: painted here, and not confirmed yet. */
	TMap<int32, FColor> mPaintedPixels;
	FTimerHandle mPaintedPixelsTimer;
	UQPSignPixelInstanceManager::FSignHandle mSignHandle;
};
