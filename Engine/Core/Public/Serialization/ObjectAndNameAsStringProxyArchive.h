#pragma once

#include "Serialization/ArchiveProxy.h"

/** Writes names and references as texts, for archives that know neither; the rest passes unchanged. */
class ENGINE_API FObjectAndNameAsStringProxyArchive : public FArchiveProxy
{
public:
	/** @param loadIfFindFails   whether reading a reference may load what is not in memory */
	FObjectAndNameAsStringProxyArchive(FArchive& innerArchive, bool loadIfFindFails)
		: FArchiveProxy(innerArchive), bLoadIfFindFails(loadIfFindFails)
	{
	}

	using FArchiveProxy::operator<<;
	FArchive& operator<<(FName& value) override { return FArchive::operator<<(value); }
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	bool bLoadIfFindFails;
};
