#pragma once

#include "Environment/QPScannableDetails.h"
#include "Equipment/QPEquipment.h"
#include "QPObjectScanner.generated.h"

class UCanvas;
class UCanvasRenderTarget2D;
class UMaterialInstanceDynamic;
class USkeletalMeshComponent;

UENUM(BlueprintType)
enum class EQPScannerCycleDirection : uint8
{
	CD_None,
	CD_Forward,
	CD_Backward,
	/** Forward if the new type comes after the old one in the list of types, otherwise backward. */
	CD_Automatic
};

/** State of an object scanner. Stored in the inventory item of the scanner. */
USTRUCT()
struct VARNHOLT_API FQPObjectScannerItemState
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TSubclassOf<UQPItemDescriptor> CurrentScanDescriptor;
};

/**
 * Scanner that beeps faster when the player comes closer to an object of the selected type.
 *
 * The server finds the object and triggers the beeps. Every computer draws the screen.
 */
UCLASS()
class VARNHOLT_API AQPObjectScanner : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPObjectScanner();
	void BeginPlay() override;
	void Tick(float dt) override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void OnCameraModeChanged_Implementation(ECameraMode newCameraMode) override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;

	// Type of object that the scanner searches for. The client selects the type and sends it to the server

	/** Appends all types that players can search for, except those that the array already contains. */
	UFUNCTION(BlueprintCallable)
	void GetAvailableScannableDescriptors(TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors) const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetCurrentScannableDescriptor() const { return mCurrentScannableDescriptor; }
	UFUNCTION(BlueprintPure)
	bool HasValidCurrentDetails() const { return mCurrentScannableDescriptor != nullptr; }
	UFUNCTION(BlueprintCallable)
	void SetScannableDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	UFUNCTION(BlueprintCallable)
	void EquipDefaultScannableResource();
	/** Selects the next type of object to search for. Returns false if there is no other type. */
	UFUNCTION(BlueprintCallable)
	bool CycleForward() { return Internal_CycleObjects(EQPScannerCycleDirection::CD_Forward); }
	UFUNCTION(BlueprintCallable)
	bool CycleBackward() { return Internal_CycleObjects(EQPScannerCycleDirection::CD_Backward); }

	UFUNCTION(BlueprintCallable)
	AActor* GetClosestObjectIfLoaded() const { return mClosestObject.Actor.Get(); }
	UFUNCTION(BlueprintCallable)
	FVector GetClosestObjectLocation() const { return mClosestObject.GetActorLocation(); }
	UFUNCTION(BlueprintPure)
	bool IsClosestObjectInScanRange() const { return mClosestObjectInScanRange; }
	/** Seconds between two beeps. Only valid on the server. */
	float GetNextBeepDelay() const { return mNextBeepDelay; }

	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnClosestObjectStateChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnScannableResourceChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_PlayScannerBeepVFX();
	UFUNCTION(BlueprintImplementableEvent)
	void PlayCycleAnimation(EQPScannerCycleDirection direction);
	UFUNCTION(BlueprintImplementableEvent)
	void PaintScannerScreen(UCanvas* canvas, int32 width, int32 height);

protected:
	void AddEquipmentActionBindings() override;
	UFUNCTION(Server, Reliable)
	void Server_SetScannableDescriptor(
		TSubclassOf<UQPItemDescriptor> descriptor, EQPScannerCycleDirection direction, bool playAnimation);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_PlayBeepAnimation();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_PlayCycleAnimation(EQPScannerCycleDirection direction);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mScannerSkeletalMesh;
	/** Seconds between two beeps while no object is nearby. */
	UPROPERTY(EditDefaultsOnly)
	float mBeepDelayMax = 1.5f;
	/** Seconds between two beeps while the player stands directly at the object. */
	UPROPERTY(EditDefaultsOnly)
	float mBeepDelayMin = 0.2f;
	UPROPERTY(EditDefaultsOnly)
	float mDetectionRange = 500.f;
	/** Seconds between two searches for the nearest object. */
	UPROPERTY(EditDefaultsOnly)
	float mUpdateClosestObjectTime = 2.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mScannerMenuWidgetClass;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mScreenMaterial3P;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mScreenMaterial1P;

	UPROPERTY(BlueprintReadOnly)
	bool mClosestObjectInScanRange = false;
	/** Distance as a fraction of the range. 1 at the edge of the range and beyond. */
	UPROPERTY(BlueprintReadOnly)
	float mNormalizedDistanceToClosestObject = 0.f;
	/** Angle between the view and the direction to the object, in degrees. */
	UPROPERTY(BlueprintReadOnly)
	float mAngleToClosestObject = 0.f;

private:
	void Input_OpenMenu(const FInputActionValue& actionValue);
	void Input_Cycle(const FInputActionValue& actionValue);
	void OpenScannerInteractUI();
	void ForceCloseScannerInteractUI();
	bool Internal_CycleObjects(EQPScannerCycleDirection direction);
	void Choose(TSubclassOf<UQPItemDescriptor> descriptor, EQPScannerCycleDirection direction);
	void PlayCycle(EQPScannerCycleDirection direction);
	void UpdateClosestObject();
	void UpdateDistanceToClosestObject(bool forceEvent);
	void Internal_PlayBeep();

	void RecreateScreenMaterial();
	void DestroyScreenMaterial();
	void RepaintScreenRenderTarget();
	void UpdateScreenMaterialData(float dt);
	UFUNCTION()
	void OnRep_ClosestObject() { UpdateDistanceToClosestObject(true); }
	UFUNCTION()
	void OnRep_CurrentScannableDescriptor();

	UPROPERTY(ReplicatedUsing = OnRep_ClosestObject)
	FScannableActorDetails mClosestObject;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentScannableDescriptor)
	TSubclassOf<UQPItemDescriptor> mCurrentScannableDescriptor;
	UPROPERTY(Transient)
	TObjectPtr<UQPInteractWidget> mScannerMenuWidget;
	UPROPERTY(Transient)
	TObjectPtr<UMaterialInstanceDynamic> mScreenMaterialInstance;
	UPROPERTY(Transient)
	TObjectPtr<UCanvasRenderTarget2D> mScreenCanvasRenderTarget2D;
	/** Server: seconds until the next beep. */
	float mBeepTimer = 0.f;
	/** Server: seconds until the next search for the nearest object. */
	float mUpdateClosestObjectTimer = 0.f;
	float mNextBeepDelay = 0.f;
	/** Seconds since the last beep. */
	float mBeepAnimationTime = 0.f;
	/** True if the animation for selecting another type of object was played at least once. */
	bool mHasPlayedCycleAnimation = false;
};
