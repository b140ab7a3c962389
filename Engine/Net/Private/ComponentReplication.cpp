#include "Components/StaticMeshComponent.h"
#include "GameFramework/Actor.h"
#include "Net/Replication.h"

void UActorComponent::SetIsReplicated(bool replicate)
{
	bReplicates = replicate;
	if (AActor* const owner = GetOwner())
	{
		++owner->ReplicatedPartsVersion;
	}
}

bool UActorComponent::IsNameStableForNetworking() const
{
	return bNetAddressable || HasAnyFlags(RF_DefaultSubObject | RF_WasLoaded) ||
		   CreationMethod == EComponentCreationMethod::SimpleConstructionScript;
}

bool UActorComponent::IsSupportedForNetworking() const
{
	return bReplicates || IsNameStableForNetworking();
}

ENetRole UActorComponent::GetOwnerRole() const
{
	const AActor* const owner = GetOwner();
	return owner ? owner->GetLocalRole() : ROLE_None;
}

ENetMode UActorComponent::GetNetMode() const
{
	const AActor* const owner = GetOwner();
	return owner ? owner->GetNetMode() : NM_Standalone;
}

void UActorComponent::OnRep_IsActive()
{
	SetComponentTickEnabled(bIsActive);
}

void USceneComponent::OnRep_Transform()
{
	UpdateComponentToWorld();
}

void USceneComponent::OnRep_AttachParent(USceneComponent* previousParent)
{
	// Parents list their children, so the change is made as on the server.
	USceneComponent* const parent = Exchange(AttachParent, previousParent);
	ChangeParent(parent, AttachSocketName);
	UpdateComponentToWorld();
}

void USceneComponent::OnRep_Visibility()
{
	OnVisibilityChanged();
}

void UActorComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UActorComponent, bIsActive);
	DOREPLIFETIME(UActorComponent, bReplicates);
}

void USceneComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USceneComponent, AttachParent);
	DOREPLIFETIME(USceneComponent, AttachSocketName);
	DOREPLIFETIME(USceneComponent, RelativeLocation);
	DOREPLIFETIME(USceneComponent, RelativeRotation);
	DOREPLIFETIME(USceneComponent, RelativeScale3D);
	DOREPLIFETIME(USceneComponent, bAbsoluteLocation);
	DOREPLIFETIME(USceneComponent, bAbsoluteRotation);
	DOREPLIFETIME(USceneComponent, bAbsoluteScale);
	DOREPLIFETIME(USceneComponent, bVisible);
}

void UStaticMeshComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UStaticMeshComponent, StaticMesh);
}
