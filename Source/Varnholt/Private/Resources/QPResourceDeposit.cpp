#include "Resources/QPResourceDeposit.h"

#include "Components/StaticMeshComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Interface/QPOutlineComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Materials/MaterialInstance.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPResourceDeposit::AQPResourceDeposit(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(BoxComponentName))
{
	mDepositMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("DepositMesh"));
	// The mesh is static, because the resource miner only finds static objects.
	mDepositMeshComponent->SetCollisionProfileName(TEXT("BlockAll"));
	mDepositMeshComponent->SetMobility(EComponentMobility::Static);
	RootComponent = mDepositMeshComponent;
	mCanPlaceResourceExtractor = false;
	mExtractMultiplier = 2;
	// Any value except RA_Infinite works, because the exact number comes from the deposit table.
	mAmount = EResourceAmount::RA_Poor;
}

void AQPResourceDeposit::BeginPlay()
{
	Super::BeginPlay();
	const TArray<FResourceDepositPackage>& table = UQPResourceSettings::Get()->mResourceDepositTable;
	if (HasAuthority() && !table.IsValidIndex(mResourceDepositTableIndex))
	{
		mOverrideResourceClass ? TrySetDesiredResourceType() : RollResourceType();
	}
	// Marks empty deposits of old saves. Objects on such a deposit fall to the ground.
	if (HasAuthority() && table.IsValidIndex(mResourceDepositTableIndex) && mResourcesLeft < 1 && !mIsEmptied)
	{
		constexpr double Reach = 100.;
		mIsEmptied = true;
		AQPItemPickup_Spawnable::LetFall(GetWorld(), FBox(GetActorLocation(), GetActorLocation()).ExpandBy(Reach));
	}
	if (table.IsValidIndex(mResourceDepositTableIndex) && !mIsEmptied)
	{
		mResourceDepositPackage = table[mResourceDepositTableIndex];
		SetupResourceInfo();
	}
	InitRadioactivity();
}

void AQPResourceDeposit::RollResourceType()
{
	ForceNetUpdate();
	SetDrawnRow(UQPResourceSettings::GetRandomResourceDepositData(mResourceDepositTableIndex, mCanBeRadioactive));
}

void AQPResourceDeposit::TrySetDesiredResourceType()
{
	int32 index = INDEX_NONE;
	const FResourceDepositPackage& row =
		UQPResourceSettings::GetResourceDepositDataFromClass(mOverrideResourceClass, index, this);
	if (index == INDEX_NONE)
	{
		RollResourceType();
		return;
	}
	ForceNetUpdate();
	mResourceDepositTableIndex = index;
	SetDrawnRow(row);
}

void AQPResourceDeposit::SetDrawnRow(const FResourceDepositPackage& row)
{
	mResourceDepositPackage = row;
	mResourcesLeft = row.MaxAmount > row.MinAmount ? FMath::RandRange(row.MinAmount, row.MaxAmount) : row.MinAmount;
	mMineAmount = row.MiningAmount;
}

void AQPResourceDeposit::SetupResourceInfo()
{
	if (mHasInitializedVisuals)
	{
		return;
	}
	const TSubclassOf<UQPResourceDescriptor> resource = mResourceDepositPackage.ResourceClass.LoadSynchronous();
	if (!resource)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::SetupResourceInfo, No class set."), *GetName());
		return;
	}
	mResourceClass = resource;
	mPurity = EResourcePurity::RP_Pure;
	if (UStaticMesh* const mesh = UQPResourceDescriptor::GetDepositMesh(resource))
	{
		mDepositMeshComponent->UnregisterComponent();
		mDepositMeshComponent->SetMobility(EComponentMobility::Movable);
		mDepositMeshComponent->SetStaticMesh(mesh);
		mDepositMeshComponent->SetMobility(EComponentMobility::Static);
		mDepositMeshComponent->RegisterComponent();
	}
	if (UMaterialInstance* const material = UQPResourceDescriptor::GetDepositMaterial(resource))
	{
		mDepositMeshComponent->SetMaterial(0, material);
	}
	mHasInitializedVisuals = true;
}

void AQPResourceDeposit::OnRep_ResourceDepositTableIndex()
{
	const TArray<FResourceDepositPackage>& table = UQPResourceSettings::Get()->mResourceDepositTable;
	if (table.IsValidIndex(mResourceDepositTableIndex))
	{
		mResourceDepositPackage = table[mResourceDepositTableIndex];
		SetupResourceInfo();
	}
}

void AQPResourceDeposit::OnResourceExtracted()
{
	Super::OnResourceExtracted();
	if (HasAuthority() && mResourcesLeft < 1 && !mIsEmptied)
	{
		ForceNetUpdate();
		mIsEmptied = true;
		// Objects that lie on this deposit fall to the ground.
		AQPItemPickup_Spawnable::LetFall(GetWorld(), GetComponentsBoundingBox());
		PlayDepletedEffect(mResourceClass);
	}
}

void AQPResourceDeposit::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	if (!mIsEmptied)
	{
		Super::GetClearanceData_Implementation(out_data);
	}
}

void AQPResourceDeposit::OnRep_ResourceDepositEmptied()
{
	if (mIsEmptied)
	{
		PlayDepletedEffect(mResourceClass);
	}
}

void AQPResourceDeposit::UpdateRadioactivity()
{
	constexpr float LeastDecay = 0.0001f;
	constexpr int32 EmitterId = 1337;
	const TSubclassOf<UQPResourceDescriptor> resource = mResourceDepositPackage.ResourceClass.Get();
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld());
	if (radioactivity && UQPItemDescriptor::GetRadioactiveDecay(resource) > LeastDecay)
	{
		radioactivity->SetEmitter(this, RootComponent, FVector::ZeroVector, resource, FMath::Max(mResourcesLeft, 0), EmitterId);
	}
}

void AQPResourceDeposit::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_USABLE);
}

void AQPResourceDeposit::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	Execute_OnUseStop(this, byCharacter, state);
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

void AQPResourceDeposit::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceDeposit, mResourceDepositTableIndex);
	DOREPLIFETIME(AQPResourceDeposit, mIsEmptied);
	DOREPLIFETIME(AQPResourceDeposit, mMineAmount);
}
