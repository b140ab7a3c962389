#pragma once

#include "Decor/Signs/QPPrefabSignData.h"
#include "Framework/QPSubsystem.h"
#include "QPSignSubsystem.generated.h"

class AQPBuildablePixelSign;
class UMaterialInstanceDynamic;
class UQPSignPixelInstanceManager;
class UWidgetComponent;

/** A sign whose data the client still has to get. */
USTRUCT()
struct VARNHOLT_API FSortedPendingSign
{
	GENERATED_BODY()

	bool operator<(const FSortedPendingSign& other) const { return DistanceSquared < other.DistanceSquared; }

	UPROPERTY()
	TObjectPtr<AQPBuildableWidgetSign> Sign;
	/** To the player's body. */
	float DistanceSquared = TNumericLimits<float>::Max();
};

/** One look, and the signs that have it. */
USTRUCT()
struct VARNHOLT_API FMappedSignData
{
	GENERATED_BODY()

	/** On the signs themselves. */
	UPROPERTY()
	TObjectPtr<UMaterialInstanceDynamic> mMaterialInstance;
	/** Holds the widget that the picture was taken of. */
	UPROPERTY()
	TObjectPtr<UWidgetComponent> mRootWidgetComponent;
	/** In no order. Each knows its place. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableWidgetSign>> Owners;
	UPROPERTY()
	FPrefabSignData Look;
	FIntPoint DrawSize;
};

/**
 * Knows all signs of the world.
 *
 * On clients it asks the server what signs show: a few at a time, and the nearest first. On every machine that draws, it keeps one
 * picture for each look, and the meshes of which the pixel signs are made.
 */
UCLASS()
class VARNHOLT_API AQPSignSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPSignSubsystem();

	/** Null, with an error in the log, where there is none. */
	static AQPSignSubsystem* Get(const UWorld* world);
	/** For signs that begin to play: at a client it may come after them. */
	static AQPSignSubsystem* Find(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPSignSubsystem* GetSignSubsystem(const UObject* worldContext);

	void Tick(float dt) override;

	// Widget signs.

	void AddWidgetSign(AQPBuildableWidgetSign* sign) { NotifySignDataDirty(sign); }
	void RemoveWidgetSign(AQPBuildableWidgetSign* sign);

	// What clients know of them. Nothing happens on the server.

	/** The server has something new for it. */
	void NotifySignDataDirty(AQPBuildableWidgetSign* sign);
	/** The player has written on it. Answers that are under way are older than that. */
	void NotifySignEdited(AQPBuildableWidgetSign* sign);
	/** The nearest first; those that are gone are left out. */
	void UpdateAndSortPendingSigns();
	/** The answer has come. */
	void OnClientDataReceived(const FSignRPC_Data& data);

	// Pictures, by the numbers of their looks. 0 is none.

	/** The number under which the look is kept, or will be. */
	uint32 FindGUID(const FPrefabSignData& look, const UClass* layout, const FIntPoint& drawSize) const;
	bool DoesSamePresetExists(uint32 guid, FMappedSignData*& out_preset);
	void RegisterNewPreset(AQPBuildableWidgetSign* sign, uint32 guid, UWidgetComponent* widgetComponent,
		UMaterialInstanceDynamic* material, const FPrefabSignData& look);
	void AddOwner(AQPBuildableWidgetSign* sign, FMappedSignData& preset);
	/** The sign has another look now. The last one takes the picture along. */
	void ResolveRemoved(AQPBuildableWidgetSign* sign, uint32 guid);
	UWidgetComponent* GetWidgetByGUID(uint32 guid) const;
	int32 GetNumPresets() const { return mUniqueSignToRenderTargetSetup.Num(); }

	// Pixel signs.

	void AddPixelSign(AQPBuildablePixelSign* sign);
	void RemovePixelSign(AQPBuildablePixelSign* sign);

private:
	void AskForSigns();
	/** The answer got lost with something else: they are asked for again. */
	void ForgetRequest();

	UPROPERTY()
	TArray<FSortedPendingSign> mPendingSortedSigns;
	UPROPERTY()
	TMap<uint32, FMappedSignData> mUniqueSignToRenderTargetSetup;
	/** Holds the meshes of pixels, in the middle of the world. */
	UPROPERTY()
	TObjectPtr<AActor> mSignPixelInstanceActor;
	/** By the size of the pixels, in whole numbers. */
	UPROPERTY()
	TMap<int32, TObjectPtr<UQPSignPixelInstanceManager>> mPixelInstanceManagerMap;
	/** What the server was asked for. */
	UPROPERTY()
	FSignRPC_Data mRequest;
	bool mHasPendingRequest = false;
	/** Of the last one. */
	double mRequestTime = 0.;
};
