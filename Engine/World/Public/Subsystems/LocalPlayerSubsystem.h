#pragma once

#include "Subsystems/Subsystem.h"
#include "LocalPlayerSubsystem.generated.h"

class ULocalPlayer;

UCLASS(Abstract, Within = LocalPlayer)
class ENGINE_API ULocalPlayerSubsystem : public USubsystem
{
	GENERATED_BODY()

public:
	template <typename T = ULocalPlayer>
	T* GetLocalPlayer() const
	{
		return Cast<T>(GetLocalPlayerChecked());
	}

private:
	ULocalPlayer* GetLocalPlayerChecked() const;
};
