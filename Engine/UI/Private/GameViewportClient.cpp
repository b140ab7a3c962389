#include "Engine/GameViewportClient.h"

#include "Engine/GameInstance.h"

UWorld* UGameViewportClient::GetWorld() const
{
	return GameInstance ? GameInstance->GetWorld() : nullptr;
}
