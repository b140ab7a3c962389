#include "Serialization/ArchiveProxy.h"

#include "Containers/String.h"

FArchiveProxy::FArchiveProxy(FArchive& innerArchive) : FArchive(innerArchive), InnerArchive(innerArchive) {}

FString FArchiveProxy::GetArchiveName() const
{
	return InnerArchive.GetArchiveName();
}

void FArchiveProxy::SetError()
{
	FArchive::SetError();
	InnerArchive.SetError();
}

void FArchiveProxy::UsingCustomVersion(const FGuid& key)
{
	FArchive::UsingCustomVersion(key);
	InnerArchive.UsingCustomVersion(key);
}

template <typename T>
static FArchive& Forward(FArchiveProxy& proxy, FArchive& inner, T& value)
{
	inner << value;
	return proxy;
}

// clang-format off
FArchive& FArchiveProxy::operator<<(FName& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FText& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(UObject*& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FObjectPtr& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FWeakObjectPtr& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FLazyObjectPtr& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FSoftObjectPtr& value) { return Forward(*this, InnerArchive, value); }
FArchive& FArchiveProxy::operator<<(FSoftObjectPath& value) { return Forward(*this, InnerArchive, value); }
// clang-format on
