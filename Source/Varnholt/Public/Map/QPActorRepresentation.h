#pragma once

#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Map/QPActorRepresentationReplicator.h"
#include "Misc/Guid.h"
#include "Misc/NetworkGuid.h"
#include "QPActorRepresentation.generated.h"

class APlayerController;
class AQPActorRepresentationManager;
class UMaterialInstanceDynamic;
class UPackageMapClient;

/**
 * Shows an actor or a location as an icon on the map and the compass.
 *
 * AQPActorRepresentationManager sends it to all players, unless it is only for this computer (IsLocal). Contains everything that is shown,
 * because the actor may not exist on a client.
 */
UCLASS()
class VARNHOLT_API UQPActorRepresentation : public UObject
{
	GENERATED_BODY()
public:
	/** Reads all data from the actor. */
	virtual void SetupActorRepresentation(AActor* realActor, bool isLocal);
	/** Sets up a representation that has no actor and stays at this location. Such a representation exists only on this computer. */
	void SetupWithoutActor(const FVector& location, UTexture2D* texture, const FLinearColor& color, bool showInCompass,
		bool showOnMap, ERepresentationType type);
	/** Reads all data from the actor again. */
	virtual void UpdateRepresentation();
	/** Updates location and rotation from the actor. Returns false if it has not moved. */
	bool FollowActor();
	/** Server only. Hides the representation, even if the actor's settings show it. Clients are told with the next update. */
	void SetHidden(bool hidden) { mIsHidden = hidden; }

	/** The same on the server and on all clients. */
	UFUNCTION(BlueprintPure)
	FGuid GetRepresentationID() const { return mRepresentationID; }
	UFUNCTION(BlueprintPure)
	bool IsActorStatic() const { return mIsStatic; }
	UFUNCTION(BlueprintPure)
	bool IsHidden() const { return mIsHidden; }
	/** Null if the actor does not exist on this computer. */
	UFUNCTION(BlueprintPure)
	AActor* GetRealActor() const;
	/** Location of the actor, or its last known location if it does not exist on this computer. */
	UFUNCTION(BlueprintPure)
	FVector GetActorLocation() const;
	UFUNCTION(BlueprintPure)
	FRotator GetActorRotation() const;
	UFUNCTION(BlueprintPure)
	FText GetRepresentationText() const { return mRepresentationText; }
	UFUNCTION(BlueprintPure)
	UTexture2D* GetRepresentationTexture() const { return mRepresentationTexture; }
	UFUNCTION(BlueprintPure)
	UMaterialInterface* GetRepresentationCompassMaterial() const { return mRepresentationCompassMaterial; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetRepresentationColor() const { return mRepresentationColor; }
	UFUNCTION(BlueprintPure)
	ERepresentationType GetRepresentationType() const { return mRepresentationType; }
	UFUNCTION(BlueprintPure)
	bool GetShouldShowInCompass() const { return mShouldShowInCompass && !mIsHidden; }
	UFUNCTION(BlueprintPure)
	bool GetShouldShowOnMap() const { return mShouldShowOnMap && !mIsHidden; }
	UFUNCTION(BlueprintPure)
	ECompassViewDistance GetCompassViewDistance() const { return mCompassViewDistance; }

	// Appearance on the compass. Subclasses can override these functions.

	/** Each representation has its own instance of the material. */
	virtual void UpdateRepresentationCompassMaterial(UMaterialInstanceDynamic* material, APlayerController* player) const;
	/** Vertical offset of the icon from the middle of the compass strip, as a multiple of the icon's height. */
	virtual float GetCompassHeightAlignment() const { return 0.f; }
	/** True if the icon stays at the end of the compass strip when the player looks in another direction. */
	virtual bool IsImportantCompassRepresentation() const { return false; }
	/** True if the size of the icon depends on the distance. */
	virtual bool NeedsDynamicCompassRepresentationScale() const { return false; }
	virtual float CalculateCompassRepresentationScale(APlayerController* player, float distance) const { return 1.f; }
	/** True if the text below the icon depends on the distance. */
	virtual bool NeedsDynamicCompassRepresentationText() const { return false; }
	virtual FText GetDynamicCompassRepresentationText(APlayerController* player, float distance) const
	{
		return mRepresentationText;
	}
	/** Material of an effect around the icon, or null. */
	virtual UMaterialInterface* GetRepresentationCompassEffectMaterial() const { return nullptr; }
	virtual FVector2D GetRepresentationCompassEffectSize() const { return FVector2D::ZeroVector; }
	/** `time` is the age of the effect in seconds. Returns false if there is nothing to draw. */
	virtual bool UpdateRepresentationCompassEffectMaterial(
		UMaterialInstanceDynamic* material, APlayerController* player, float distance, float time) const
	{
		return true;
	}

	// Fog of war: the area of the map that this representation reveals

	EFogOfWarRevealType GetFogOfWarRevealType() const { return mFogOfWarRevealType; }
	float GetFogOfWarRevealRadius() const { return mFogOfWarRevealRadius; }

	/** True if the representation only exists on this computer. */
	bool IsLocal() const { return mIsLocal; }
	AQPActorRepresentationManager* GetActorRepresentationManager() const;

	// Replication by FQPActorRepresentationReplicator. The object has the same name on the server and on all clients.

	bool IsNameStableForNetworking() const override { return !mIsLocal; }
	/** Client only. `map` and `realActor` identify the actor that this object represents. This actor may not exist on the client. */
	void SetupFromServer(const FGuid& id, UPackageMapClient* map, FNetworkGUID realActor);
	void SerializePlace(FArchive& archive);
	/** Reads or writes the location, the appearance and all other properties that can change. */
	virtual void SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info);

protected:
	UPROPERTY()
	FGuid mRepresentationID;
	UPROPERTY()
	bool mIsStatic = false;
	UPROPERTY()
	bool mIsHidden = false;
	UPROPERTY()
	FVector mActorLocation = FVector::ZeroVector;
	UPROPERTY()
	FRotator mActorRotation = FRotator::ZeroRotator;
	UPROPERTY()
	FText mRepresentationText;
	UPROPERTY()
	TObjectPtr<UTexture2D> mRepresentationTexture;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> mRepresentationCompassMaterial;
	UPROPERTY()
	FLinearColor mRepresentationColor = FLinearColor::White;
	UPROPERTY()
	ERepresentationType mRepresentationType = ERepresentationType::RT_Default;
	UPROPERTY()
	ECompassViewDistance mCompassViewDistance = ECompassViewDistance::CVD_Off;
	UPROPERTY()
	bool mShouldShowInCompass = false;
	UPROPERTY()
	bool mShouldShowOnMap = false;
	UPROPERTY()
	EFogOfWarRevealType mFogOfWarRevealType = EFogOfWarRevealType::FOWRT_None;
	UPROPERTY()
	float mFogOfWarRevealRadius = 0.f;

private:
	friend struct FQPActorRepresentationReplicator;

	UPROPERTY()
	TObjectPtr<AActor> mRealActor;
	bool mIsLocal = false;
	FQPRepresentationChanges mChanges;
	TWeakObjectPtr<UPackageMapClient> mServerMap;
	FNetworkGUID mRealActorID;
};
