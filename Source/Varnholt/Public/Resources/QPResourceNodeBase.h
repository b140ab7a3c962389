#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "Resources/QPResourceDescriptor.h"
#include "QPResourceNodeBase.generated.h"

class UBoxComponent;
class UDecalComponent;
class UParticleSystem;
class UParticleSystemComponent;
class UQPResourceNodeRepresentation;

UENUM(BlueprintType)
enum class EResourceNodeType : uint8
{
	Node,
	FrackingSatellite,
	FrackingCore,
	Geyser
};

/**
 * Base class of nodes, deposits and wells from which resources are extracted.
 *
 * Placed by level designers. Shown on the map while at least one scan reveals it.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPResourceNodeBase : public AQPStaticReplicatedActor,
										 public IQPExtractableResourceInterface,
										 public IQPUseableInterface,
										 public IQPSaveInterface,
										 public IQPSignificanceInterface,
										 public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	/** Name of the default root component. Subclasses without this component need a root component of their own. */
	static constexpr const TCHAR* BoxComponentName = TEXT("Box");

	explicit AQPResourceNodeBase(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void PreInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void SetIsOccupied(bool occupied) override;
	bool IsOccupied() const override { return mIsOccupied; }
	bool CanBecomeOccupied() const override { return true; }
	bool HasAnyResources() const override { return false; }
	TSubclassOf<UQPResourceDescriptor> GetResourceClass() const override { return mResourceClass; }
	int32 ExtractResource(int32 amount) override { return 0; }
	float GetExtractionSpeedMultiplier() const override { return 0.f; }
	FVector GetPlacementLocation(const FVector& hitLocation) const override { return GetActorLocation(); }
	bool CanPlaceResourceExtractor() const override { return false; }

	UFUNCTION(BlueprintPure)
	EResourceForm GetResourceForm() const { return UQPItemDescriptor::GetForm(mResourceClass); }
	UFUNCTION(BlueprintPure)
	FText GetResourceName() const { return UQPItemDescriptor::GetItemName(mResourceClass); }
	UFUNCTION(BlueprintPure)
	EResourceNodeType GetResourceNodeType() const { return mResourceNodeType; }
	UFUNCTION(BlueprintPure)
	bool IsSignificant() const { return mIsSignificant; }
	/** Returns the actor that shows the node in the level. Null while that actor is not loaded. */
	AActor* GetMeshActor() const { return mMeshActor.Get(); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnIsOccupiedChanged(bool isOccupied);

	// Scans, which reveal the node to players. The node stays revealed until all scans have ended

	/** Reveals the node on this computer, for the duration in seconds. If 0, until RemoveResourceNodeScan_Local is called. */
	void ScanResourceNode_Local(float duration);
	void RemoveResourceNodeScan_Local();
	/** Server: reveals the node to all players. */
	void ScanResourceNodeScan_Server();
	void RemoveResourceNodeScan_Server();

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool IsUseable_Implementation() const override { return true; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(mClearanceData); }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	bool ShouldSave_Implementation() const override { return true; }

protected:
	void InitResource(TSubclassOf<UQPResourceDescriptor> resourceClass);
	/** Applies the decal and the size that the resource descriptor defines. */
	void UpdateMeshFromDescriptor(bool needRegister = true);
	/** Creates the highlight effect, or destroys it if mDoSpawnParticle is false. */
	void UpdateHighlightParticleSystem();
	UFUNCTION()
	virtual void OnRep_IsOccupied();
	UFUNCTION()
	void OnRep_ServerMapReveals() { UpdateNodeRepresentation(); }

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPResourceDescriptor> mResourceClass;
	UPROPERTY(SaveGame, Replicated)
	bool mDoSpawnParticle = true;
	EResourceNodeType mResourceNodeType = EResourceNodeType::Node;

private:
	void SetUpDecal(bool needRegister);
	void UpdateNodeRepresentation();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UDecalComponent> mDecalComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mBoxComponent;
	UPROPERTY(ReplicatedUsing = OnRep_IsOccupied)
	bool mIsOccupied = false;
	/** Number of active scans that show the node on the maps of all players. */
	UPROPERTY(ReplicatedUsing = OnRep_ServerMapReveals)
	int32 mServerMapReveals = 0;
	int32 mLocalMapReveals = 0;
	UPROPERTY(Transient)
	TObjectPtr<UQPResourceNodeRepresentation> mResourceNodeRepresentation;
	UPROPERTY(EditAnywhere)
	bool mAllowDecal = true;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> mHighlightParticleSystemTemplate;
	UPROPERTY()
	TObjectPtr<UParticleSystemComponent> mHighlightParticleSystemComponent;
	/** Space in which players cannot build. They can only build extractors there if its type is CT_Soft. */
	UPROPERTY(EditAnywhere)
	TArray<FQPClearanceData> mClearanceData;
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AActor> mMeshActor;
	UPROPERTY(EditAnywhere)
	bool mAddToSignificanceManager = true;
	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 18000.f;
	bool mIsSignificant = false;
};
