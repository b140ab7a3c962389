#pragma once

#include "CoreTypes.h"

/** Number of a local user of this computer, starting at 0. */
struct FPlatformUserId
{
	constexpr FPlatformUserId() = default;
	static constexpr FPlatformUserId CreateFromInternalId(int32 id)
	{
		FPlatformUserId user;
		user.Id = id;
		return user;
	}

	constexpr int32 GetInternalId() const { return Id; }
	constexpr operator int32() const { return Id; }
	constexpr bool IsValid() const { return Id != INDEX_NONE; }
	constexpr bool operator==(const FPlatformUserId&) const = default;
	friend constexpr uint32 GetTypeHash(FPlatformUserId user) { return uint32(user.Id); }

private:
	int32 Id = INDEX_NONE;
};
