#include "Components/SkeletalMeshComponent.h"

USkeletalMeshComponent::USkeletalMeshComponent(const FObjectInitializer& initializer) : Super(initializer) {}
