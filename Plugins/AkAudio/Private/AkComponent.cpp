#include "AkComponent.h"

UAkComponent::UAkComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void UAkComponent::Activate(bool reset)
{
	Super::Activate(reset);
}

void UAkComponent::SetAutoActivate(bool autoActivate)
{
	Super::SetAutoActivate(autoActivate);
}

void UAkComponent::UpdateGameObjectPosition() {}

void UAkComponent::OnRegister()
{
	Super::OnRegister();
	UpdateGameObjectPosition();
}

void UAkComponent::OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport)
{
	Super::OnUpdateTransform(flags, teleport);
	UpdateGameObjectPosition();
}
