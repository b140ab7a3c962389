#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPBuildableResourceExtractorBase.generated.h"

class AQPResourceNode;
class AQPResourceNodeBase;
class UParticleSystem;
class UQPConstructDisqualifier;

/** Stands on a resource and occupies it, so that no other building can use the resource. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableResourceExtractorBase : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableResourceExtractorBase(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPExtractableResourceInterface> GetExtractableResource() const { return mExtractableResource; }
	/** The resource must not be occupied. Server only. */
	UFUNCTION(BlueprintCallable)
	void SetExtractableResource(const TScriptInterface<IQPExtractableResourceInterface>& extractableInterface);
	void SetResourceNode(AQPResourceNode* resourceNode);
	/** Frees the resource. Returns false if there is none to free. */
	bool DisconnectExtractableResource();
	bool CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	bool IsAllowedOnResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	FName GetExtractorTypeName() const { return mExtractorTypeName; }
	TSubclassOf<UQPConstructDisqualifier> GetMustPlaceOnResourceDisqualifier() const { return mMustPlaceOnResourceDisqualifier; }
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetMiningParticle() const;

protected:
	/** Searches for a resource node at the building's location if the reference to its resource was lost in a save. */
	virtual AActor* TryFindMissingResource();
	virtual void OnExtractableResourceSet();
	UFUNCTION()
	virtual void OnRep_ExtractableResource() {}

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPResourceNodeBase> mRestrictToNodeType;
	UPROPERTY(EditDefaultsOnly)
	TArray<EResourceForm> mAllowedResourceForms;
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowCertainResources = false;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPResourceDescriptor>> mAllowedResources;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPConstructDisqualifier> mMustPlaceOnResourceDisqualifier;
	UPROPERTY(EditDefaultsOnly)
	FName mExtractorTypeName;
	bool mTryFindMissingResource = false;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ExtractableResource)
	TScriptInterface<IQPExtractableResourceInterface> mExtractableResource;

private:
	/** Resource in saves of older versions. Newer saves contain mExtractableResource. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPResourceNode> mExtractResourceNode;
};
