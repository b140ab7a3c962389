#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPBuildableResourceExtractorBase.generated.h"

class AQPResourceNode;
class AQPResourceNodeBase;
class UParticleSystem;
class UQPConstructDisqualifier;

/** Stands on a resource, and has it for itself for as long as it stands. */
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
	/** It has to be free. Server. */
	UFUNCTION(BlueprintCallable)
	void SetExtractableResource(const TScriptInterface<IQPExtractableResourceInterface>& extractableInterface);
	void SetResourceNode(AQPResourceNode* resourceNode);
	/** False when there is nothing to leave. */
	bool DisconnectExtractableResource();
	bool CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	bool IsAllowedOnResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const;
	FName GetExtractorTypeName() const { return mExtractorTypeName; }
	TSubclassOf<UQPConstructDisqualifier> GetMustPlaceOnResourceDisqualifier() const { return mMustPlaceOnResourceDisqualifier; }
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetMiningParticle() const;

protected:
	/** After a save in which it lost its resource. */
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
	/** As saves of old have it. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPResourceNode> mExtractResourceNode;
};
