#pragma once

#include "Serialization/ArchiveProxy.h"

/** Writes names and object references as texts, for inner archives that support neither. Other values are passed on unchanged. */
class ENGINE_API FObjectAndNameAsStringProxyArchive : public FArchiveProxy
{
public:
	/** With `loadIfFindFails`, reading a reference loads the object if it is not in memory. */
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
