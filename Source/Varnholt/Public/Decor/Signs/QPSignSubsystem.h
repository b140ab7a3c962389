#pragma once

#include "Common/QPSubsystem.h"
#include "Decor/Signs/QPPrefabSignData.h"
#include "QPSignSubsystem.generated.h"

class AQPBuildablePixelSign;
class UMaterialInstanceDynamic;
class UQPSignPixelInstanceManager;
class UWidgetComponent;

/** A sign whose content this client still has to request. */
USTRUCT()
struct VARNHOLT_API FSortedPendingSign
{
	GENERATED_BODY()

	bool operator<(const FSortedPendingSign& other) const { return DistanceSquared < other.DistanceSquared; }

	UPROPERTY()
	TObjectPtr<AQPBuildableWidgetSign> Sign;
	/** Squared distance to the player's pawn. */
	float DistanceSquared = TNumericLimits<float>::Max();
};

/** A picture of a sign, and all signs that share it because they look the same. */
USTRUCT()
struct VARNHOLT_API FMappedSignData
{
	GENERATED_BODY()

	/** Material with the picture. Shared by all signs in Owners. */
	UPROPERTY()
	TObjectPtr<UMaterialInstanceDynamic> mMaterialInstance;
	/** Component with the widget from which the picture is rendered. */
	UPROPERTY()
	TObjectPtr<UWidgetComponent> mRootWidgetComponent;
	/** Signs that share the picture, in no particular order. Each sign stores its own index in this array. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableWidgetSign>> Owners;
	UPROPERTY()
	FPrefabSignData Look;
	FIntPoint DrawSize;
};

/**
 * Manages all signs of the world.
 *
 * Clients request the content of signs from the server: a few at a time, the nearest first. Signs that look the same share one picture.
 * Dedicated servers have no pictures.
 */
UCLASS()
class VARNHOLT_API AQPSignSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPSignSubsystem();

	/** Returns null and logs an error if there is no subsystem. */
	static AQPSignSubsystem* Get(const UWorld* world);
	/** Like Get, but logs no error. Used by signs at BeginPlay, because clients may receive the subsystem later. */
	static AQPSignSubsystem* Find(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPSignSubsystem* GetSignSubsystem(const UObject* worldContext);

	void Tick(float dt) override;

	void AddWidgetSign(AQPBuildableWidgetSign* sign) { NotifySignDataDirty(sign); }
	void RemoveWidgetSign(AQPBuildableWidgetSign* sign);

	// Content on clients. On the server, these functions do nothing.

	/** Called when the server has new content for the sign. */
	void NotifySignDataDirty(AQPBuildableWidgetSign* sign);
	/** Called when the player has changed the sign. An answer to an earlier request is outdated then. */
	void NotifySignEdited(AQPBuildableWidgetSign* sign);
	/** Sorts the signs that wait for their content by their distance to the player. Removes signs that no longer exist. */
	void UpdateAndSortPendingSigns();
	/** Called when the server has sent the content of the requested signs. */
	void OnClientDataReceived(const FSignRPC_Data& data);

	// Pictures. Signs that look the same share a picture and its ID (GUID). 0 stands for no picture.

	/** Returns the picture ID for this look, or an unused ID if there is no picture yet. */
	uint32 FindGUID(const FPrefabSignData& look, const UClass* layout, const FIntPoint& drawSize) const;
	bool DoesSamePresetExists(uint32 guid, FMappedSignData*& out_preset);
	void RegisterNewPreset(AQPBuildableWidgetSign* sign, uint32 guid, UWidgetComponent* widgetComponent,
		UMaterialInstanceDynamic* material, const FPrefabSignData& look);
	void AddOwner(AQPBuildableWidgetSign* sign, FMappedSignData& preset);
	/** Removes the sign from the signs that share this picture. If no other sign uses the picture, destroys the picture. */
	void ResolveRemoved(AQPBuildableWidgetSign* sign, uint32 guid);
	UWidgetComponent* GetWidgetByGUID(uint32 guid) const;
	int32 GetNumPresets() const { return mUniqueSignToRenderTargetSetup.Num(); }

	void AddPixelSign(AQPBuildablePixelSign* sign);
	void RemovePixelSign(AQPBuildablePixelSign* sign);

private:
	void AskForSigns();
	/** Called if the server's answer does not arrive in time. Adds the same signs to the next request. */
	void ForgetRequest();

	UPROPERTY()
	TArray<FSortedPendingSign> mPendingSortedSigns;
	UPROPERTY()
	TMap<uint32, FMappedSignData> mUniqueSignToRenderTargetSetup;
	/** Owner of the components that draw the pixel signs. Located at the world's origin. */
	UPROPERTY()
	TObjectPtr<AActor> mSignPixelInstanceActor;
	/** The key is the edge length of a pixel in cm, rounded down. */
	UPROPERTY()
	TMap<int32, TObjectPtr<UQPSignPixelInstanceManager>> mPixelInstanceManagerMap;
	/** The client's latest request to the server, which asks for the content of signs. */
	UPROPERTY()
	FSignRPC_Data mRequest;
	bool mHasPendingRequest = false;
	/** Real time of the last request, in seconds. */
	double mRequestTime = 0.;
};
