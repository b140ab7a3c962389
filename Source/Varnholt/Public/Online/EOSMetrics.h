#pragma once

#include "CoreMinimal.h"

class UWorld;

enum class ESupportedAccountType : uint8
{
	SAT_Unknown = 0,
	SAT_Epic = 1,
	SAT_External = 2
};

enum class EInputControllerType : uint8
{
	ICT_Unknown = 0,
	ICT_MouseKeyboard = 1,
	ICT_Gamepad = 2,
	ICT_Touch = 3
};

/** Placeholder for a class that reports play times to an online service. There is no instance, and all calls fail. */
class UEOSMetrics
{
public:
	static UEOSMetrics* GetHandle(UWorld* world) { return nullptr; }
	static bool InitMetric(UWorld* world) { return false; }
	static bool BeginPlayerSession(const FString& userId, ESupportedAccountType account, EInputControllerType controller)
	{
		return false;
	}
	static bool EndPlayerSession(const FString& userId) { return false; }
	bool IsValid() const { return Handle != nullptr; }

private:
	void* Handle = nullptr;
};
