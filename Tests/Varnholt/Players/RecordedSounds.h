#pragma once

#include "AkAudioDevice.h"

/** Returns how often a sound was played since the records were cleared, on the server and all clients together. */
inline int32 CountSounds(const TCHAR* name)
{
	return FAkAudioDevice::Get()
		->GetRecords()
		.FilterByPredicate([name](const FAkRecord& record) { return record.Name == name; })
		.Num();
}

/** Returns true if a sound was played in this world since the records were cleared. */
inline bool IsHeardIn(const UWorld* world, const TCHAR* name)
{
	return FAkAudioDevice::Get()->GetRecords().ContainsByPredicate(
		[&](const FAkRecord& record) { return record.Name == name && record.World == world; });
}
