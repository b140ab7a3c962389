#include "Equipment/QPObjectScanner.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/CanvasRenderTarget2D.h"
#include "Environment/QPScannableSubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Items/QPDynamicStruct.h"
#include "Items/QPItemDescriptor.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Settings/QPScannableSettings.h"

static const FName ScreenSlot = TEXT("GlassMat");

AQPObjectScanner::AQPObjectScanner()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mArmAnimation = EArmEquipment::AE_ObjectScanner;
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent")));
	mScannerSkeletalMesh = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("ScannerSkeletalMesh"));
	mScannerSkeletalMesh->SetupAttachment(GetRootComponent());
}

void AQPObjectScanner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPObjectScanner, mCurrentScannableDescriptor);
	DOREPLIFETIME(AQPObjectScanner, mClosestObject);
}

void AQPObjectScanner::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority() && !HasValidCurrentDetails())
	{
		EquipDefaultScannableResource();
	}
}

void AQPObjectScanner::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	if (HasAuthority() && !HasValidCurrentDetails())
	{
		// Selects the first type of object that players have unlocked. In BeginPlay, there may have been none yet.
		EquipDefaultScannableResource();
	}
	RecreateScreenMaterial();
	UpdateDistanceToClosestObject(true);
}

void AQPObjectScanner::UnEquip()
{
	ForceCloseScannerInteractUI();
	Super::UnEquip();
	DestroyScreenMaterial();
}

void AQPObjectScanner::Tick(float dt)
{
	Super::Tick(dt);
	if (!IsEquipped())
	{
		return;
	}
	if (HasAuthority())
	{
		mUpdateClosestObjectTimer -= dt;
		if (mUpdateClosestObjectTimer <= 0.f)
		{
			UpdateClosestObject();
			mUpdateClosestObjectTimer = mUpdateClosestObjectTime;
		}
		mBeepTimer -= dt;
		if (mBeepTimer <= 0.f)
		{
			Internal_PlayBeep();
			mBeepTimer = mNextBeepDelay;
		}
	}
	if (IsLocalInstigator() && !mHasPlayedCycleAnimation && !mScreenMaterialInstance)
	{
		RecreateScreenMaterial();
	}
	UpdateDistanceToClosestObject(false);
	UpdateScreenMaterialData(dt);
}

void AQPObjectScanner::GetAvailableScannableDescriptors(TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors) const
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(this))
	{
		kinds = unlocks->GetScannableObjects(this);
	}
	kinds.Append(UQPScannableSettings::GetStartingScannableObjects(this));
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
	{
		const TSubclassOf<UQPSchematic> required = UQPItemDescriptor::GetRequiredSchematicToScan(kind);
		if (!required || (schematics && schematics->IsSchematicPurchased(required)))
		{
			out_descriptors.AddUnique(kind);
		}
	}
}

void AQPObjectScanner::EquipDefaultScannableResource()
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	GetAvailableScannableDescriptors(kinds);
	if (!kinds.IsEmpty())
	{
		Server_SetScannableDescriptor(kinds[0], EQPScannerCycleDirection::CD_Forward, false);
	}
}

void AQPObjectScanner::SetScannableDescriptor(TSubclassOf<UQPItemDescriptor> descriptor)
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	GetAvailableScannableDescriptors(kinds);
	Choose(descriptor, kinds.IndexOfByKey(descriptor) < kinds.IndexOfByKey(mCurrentScannableDescriptor)
						   ? EQPScannerCycleDirection::CD_Backward
						   : EQPScannerCycleDirection::CD_Forward);
}

bool AQPObjectScanner::Internal_CycleObjects(EQPScannerCycleDirection direction)
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	GetAvailableScannableDescriptors(kinds);
	if (kinds.IsEmpty())
	{
		return false;
	}
	const int32 present = FMath::Max(kinds.IndexOfByKey(mCurrentScannableDescriptor), 0);
	const int32 step = direction == EQPScannerCycleDirection::CD_Forward ? 1 : -1;
	const int32 next = (present + step + kinds.Num()) % kinds.Num();
	if (next != present)
	{
		Choose(kinds[next], direction);
	}
	return next != present;
}

void AQPObjectScanner::Choose(TSubclassOf<UQPItemDescriptor> descriptor, EQPScannerCycleDirection direction)
{
	if (descriptor && descriptor != mCurrentScannableDescriptor)
	{
		if (IsLocalInstigator())
		{
			PlayCycle(direction);
		}
		Server_SetScannableDescriptor(descriptor, direction, true);
	}
}

void AQPObjectScanner::Server_SetScannableDescriptor_Implementation(
	TSubclassOf<UQPItemDescriptor> descriptor, EQPScannerCycleDirection direction, bool playAnimation)
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	GetAvailableScannableDescriptors(kinds);
	if (!descriptor || descriptor == mCurrentScannableDescriptor || !kinds.Contains(descriptor))
	{
		return;
	}
	mCurrentScannableDescriptor = descriptor;
	OnRep_CurrentScannableDescriptor();
	if (playAnimation && direction != EQPScannerCycleDirection::CD_None)
	{
		Multicast_PlayCycleAnimation(direction);
	}
	ForceNetUpdate();
	FlushItemState();
}

void AQPObjectScanner::OnRep_CurrentScannableDescriptor()
{
	if (IsEquipped())
	{
		UpdateClosestObject();
		K2_OnScannableResourceChanged();
		RepaintScreenRenderTarget();
	}
}

void AQPObjectScanner::Multicast_PlayCycleAnimation_Implementation(EQPScannerCycleDirection direction)
{
	// The player who has made the selection has already seen the animation.
	if (!IsLocalInstigator())
	{
		PlayCycle(direction);
	}
}

void AQPObjectScanner::PlayCycle(EQPScannerCycleDirection direction)
{
	PlayCycleAnimation(direction);
	mHasPlayedCycleAnimation = true;
}

FQPDynamicStruct AQPObjectScanner::SaveToItemState_Implementation() const
{
	return UQPBlueprintFunctionLibrary::MakeDynamicStruct(FQPObjectScannerItemState{mCurrentScannableDescriptor});
}

void AQPObjectScanner::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	FQPObjectScannerItemState state;
	if (UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		mCurrentScannableDescriptor = state.CurrentScanDescriptor;
		OnRep_CurrentScannableDescriptor();
	}
}

void AQPObjectScanner::UpdateClosestObject()
{
	const AQPScannableSubsystem* const world = HasAuthority() ? AQPScannableSubsystem::Get(this) : nullptr;
	if (!world)
	{
		return;
	}
	FScannableActorDetails found;
	if (HasValidCurrentDetails())
	{
		world->FindClosestObject(mCurrentScannableDescriptor, GetActorLocation(), found);
	}
	if (found.Actor != mClosestObject.Actor || found.ActorLocation != mClosestObject.ActorLocation)
	{
		mClosestObject = found;
		UpdateDistanceToClosestObject(true);
	}
}

void AQPObjectScanner::UpdateDistanceToClosestObject(bool forceEvent)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const bool wasInRange = mClosestObjectInScanRange;
	mClosestObjectInScanRange = false;
	mNormalizedDistanceToClosestObject = 1.f;
	mAngleToClosestObject = 0.f;
	if (character && !mClosestObject.Actor.IsNull())
	{
		FVector eyes;
		FRotator view;
		character->GetActorEyesViewPoint(eyes, view);
		const FVector way = mClosestObject.ActorLocation - eyes;
		const float distance = float(way.Size());
		mClosestObjectInScanRange = distance <= mDetectionRange;
		mNormalizedDistanceToClosestObject = mDetectionRange > 0.f ? FMath::Clamp(distance / mDetectionRange, 0.f, 1.f) : 1.f;
		mAngleToClosestObject =
			float(FMath::RadiansToDegrees(FMath::Acos(FMath::Clamp(view.Vector() | way.GetSafeNormal(), -1., 1.))));
	}
	if (forceEvent || wasInRange != mClosestObjectInScanRange)
	{
		K2_OnClosestObjectStateChanged();
	}
}

void AQPObjectScanner::Internal_PlayBeep()
{
	/** Shortens the interval between two beeps while the object is in range, so that players hear immediately that it is near. */
	constexpr float FactorInRange = 0.85f;
	if (!IsEquipped() || !HasValidCurrentDetails())
	{
		mNextBeepDelay = mBeepDelayMax;
		return;
	}
	UpdateDistanceToClosestObject(false);
	const float distance = mNormalizedDistanceToClosestObject * (mClosestObjectInScanRange ? FactorInRange : 1.f);
	mNextBeepDelay = mBeepDelayMin + (mBeepDelayMax - mBeepDelayMin) * distance;
	if (mClosestObjectInScanRange)
	{
		Multicast_PlayBeepAnimation();
	}
}

void AQPObjectScanner::Multicast_PlayBeepAnimation_Implementation()
{
	UpdateDistanceToClosestObject(false);
	mBeepAnimationTime = 0.f;
	UpdateScreenMaterialData(0.f);
	K2_PlayScannerBeepVFX();
}

void AQPObjectScanner::OnCameraModeChanged_Implementation(ECameraMode newCameraMode)
{
	Super::OnCameraModeChanged_Implementation(newCameraMode);
	RecreateScreenMaterial();
}

void AQPObjectScanner::RecreateScreenMaterial()
{
	DestroyScreenMaterial();
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	UMaterialInterface* const material = character && character->IsFirstPerson() ? mScreenMaterial1P : mScreenMaterial3P;
	if (!IsEquipped() || !material || GetNetMode() == NM_DedicatedServer)
	{
		return;
	}
	mScreenMaterialInstance = UMaterialInstanceDynamic::Create(material, this);
	mScreenCanvasRenderTarget2D = UCanvasRenderTarget2D::CreateCanvasRenderTarget2D(this, UCanvasRenderTarget2D::StaticClass());
	mScreenCanvasRenderTarget2D->OnCanvasRenderTargetUpdate.BindDynamic(this, &AQPObjectScanner::PaintScannerScreen);
	mScreenMaterialInstance->SetTextureParameterValue(TEXT("Text"), mScreenCanvasRenderTarget2D);
	mScannerSkeletalMesh->SetMaterialByName(ScreenSlot, mScreenMaterialInstance);
	RepaintScreenRenderTarget();
	UpdateScreenMaterialData(0.f);
}

void AQPObjectScanner::DestroyScreenMaterial()
{
	if (mScreenMaterialInstance)
	{
		mScreenMaterialInstance->SetTextureParameterValue(TEXT("Text"), nullptr);
		mScannerSkeletalMesh->SetMaterialByName(ScreenSlot, nullptr);
		mScreenMaterialInstance = nullptr;
	}
	if (mScreenCanvasRenderTarget2D)
	{
		mScreenCanvasRenderTarget2D->OnCanvasRenderTargetUpdate.Unbind();
		mScreenCanvasRenderTarget2D = nullptr;
	}
}

void AQPObjectScanner::RepaintScreenRenderTarget()
{
	if (mScreenCanvasRenderTarget2D)
	{
		mScreenCanvasRenderTarget2D->UpdateResource();
	}
}

void AQPObjectScanner::UpdateScreenMaterialData(float dt)
{
	mBeepAnimationTime += dt;
	if (mScreenMaterialInstance)
	{
		const float outOfRange = mClosestObjectInScanRange ? 0.f : 1.f;
		mScreenMaterialInstance->SetScalarParameterValue(TEXT("Value"), mBeepAnimationTime);
		mScreenMaterialInstance->SetScalarParameterValue(TEXT("ShowOutOfRangeWarning"), outOfRange);
		mScreenMaterialInstance->SetScalarParameterValue(TEXT("OutOfRangeOpacity"), outOfRange);
		mScreenMaterialInstance->SetScalarParameterValue(TEXT("ScanLinesOpacity"), 1.f - outOfRange);
	}
}

void AQPObjectScanner::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
		{
			input->BindActionByTag(
				FQPGameplayTags::Input.Equipment_ObjectScanner_OpenMenu, event, this, &AQPObjectScanner::Input_OpenMenu);
		}
		input->BindActionByTag(
			FQPGameplayTags::Input.Equipment_ObjectScanner_Cycle, ETriggerEvent::Triggered, this, &AQPObjectScanner::Input_Cycle);
	}
}

void AQPObjectScanner::Input_OpenMenu(const FInputActionValue& actionValue)
{
	actionValue.IsNonZero() ? OpenScannerInteractUI() : ForceCloseScannerInteractUI();
}

void AQPObjectScanner::Input_Cycle(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		CycleForward();
	}
}

void AQPObjectScanner::OpenScannerInteractUI()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AQPPlayerController* const controller = character ? character->GetQPPlayerController() : nullptr;
	AQPHUD* const hud = controller ? controller->GetHUD<AQPHUD>() : nullptr;
	if (!mScannerMenuWidget && hud && hud->GetGameUI())
	{
		mScannerMenuWidget = hud->RequestInteractWidget(mScannerMenuWidgetClass, this);
		if (mScannerMenuWidget)
		{
			hud->GetGameUI()->PushWidget(mScannerMenuWidget);
		}
	}
}

void AQPObjectScanner::ForceCloseScannerInteractUI()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AQPPlayerController* const controller = character ? character->GetQPPlayerController() : nullptr;
	if (UQPGameUI* const interface = mScannerMenuWidget && controller ? controller->GetGameUI() : nullptr)
	{
		interface->PopWidget(mScannerMenuWidget);
	}
	mScannerMenuWidget = nullptr;
}
