#pragma once

#include "Templates/Atomic.h"
#include "Templates/TypeHash.h"

/** Identifies a bound listener, so that it can be removed. Handles are unique within the process. */
class FDelegateHandle
{
public:
	enum EGenerateNewHandleType
	{
		GenerateNewHandle
	};

	FDelegateHandle() = default;
	explicit FDelegateHandle(EGenerateNewHandleType) : Id(LastId.FetchAdd(1, EMemoryOrder::Relaxed) + 1) {}

	bool IsValid() const { return Id != 0; }
	void Reset() { Id = 0; }

	friend bool operator==(FDelegateHandle a, FDelegateHandle b) { return a.Id == b.Id; }
	friend uint32 GetTypeHash(FDelegateHandle handle) { return ::GetTypeHash(handle.Id); }

private:
	ENGINE_API static TAtomic<uint64> LastId;

	uint64 Id = 0;
};
