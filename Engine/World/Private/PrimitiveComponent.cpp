#include "Components/PrimitiveComponent.h"

UPrimitiveComponent::UPrimitiveComponent(const FObjectInitializer& initializer) : Super(initializer) {}
