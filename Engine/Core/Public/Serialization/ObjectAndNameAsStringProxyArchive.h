#pragma once

#include "Serialization/ArchiveProxy.h"

/** Writes names and references as texts, for archives that support neither. Other values are forwarded unchanged. */
class ENGINE_API FObjectAndNameAsStringProxyArchive : public FArchiveProxy
{
public:
	/** @param loadIfFindFails   true if reading a reference may load an object that is not in memory */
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
