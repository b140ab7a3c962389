#include "Serialization/CustomVersion.h"

#include "Serialization/Archive.h"
#include "Templates/Atomic.h"

// Linked list of all registrations. Constructors of global objects in any library add to the list in any order, so it is initialized at
// compile time. A module removes its registrations when none of its code runs any more.
static constinit TAtomic<FCustomVersionRegistration*> FirstRegistration = nullptr;

FCustomVersionRegistration::FCustomVersionRegistration(const FGuid& key, int32 latestVersion, const TCHAR* friendlyName)
	: Key(key), LatestVersion(latestVersion), FriendlyName(friendlyName), Next(FirstRegistration)
{
	while (!FirstRegistration.CompareExchange(Next, this))
	{
	}
}

FCustomVersionRegistration::~FCustomVersionRegistration()
{
	FCustomVersionRegistration* next = this;
	if (FirstRegistration.CompareExchange(next, Next))
	{
		return;
	}
	for (; next; next = next->Next)
	{
		if (next->Next == this)
		{
			next->Next = Next;
			return;
		}
	}
}

const FCustomVersionRegistration* FCustomVersionRegistration::Find(const FGuid& key)
{
	const FCustomVersionRegistration* newest = nullptr;
	for (const FCustomVersionRegistration* registration = FirstRegistration; registration; registration = registration->Next)
	{
		if (registration->Key == key && (!newest || registration->LatestVersion > newest->LatestVersion))
		{
			newest = registration;
		}
	}
	return newest;
}

int32 FArchiveState::CustomVer(const FGuid& key) const
{
	if (const FCustomVersion* version = FindCustomVersion(key))
	{
		return version->Version;
	}
	const FCustomVersionRegistration* registration = ArHasVersionTable ? nullptr : FCustomVersionRegistration::Find(key);
	return registration ? registration->GetLatestVersion() : -1;
}

void FArchiveState::SetCustomVersion(const FGuid& key, int32 version, FName friendlyName)
{
	if (const FCustomVersion* found = FindCustomVersion(key))
	{
		const_cast<FCustomVersion*>(found)->Version = version;
	}
	else
	{
		CustomVersions.Add({key, version, friendlyName});
	}
}

void FArchiveState::SetCustomVersions(const FCustomVersionArray& table)
{
	CustomVersions = table;
	ArHasVersionTable = true;
}

const FCustomVersion* FArchiveState::FindCustomVersion(const FGuid& key) const
{
	for (const FCustomVersion& version : CustomVersions)
	{
		if (version.Key == key)
		{
			return &version;
		}
	}
	return nullptr;
}

void FArchive::UsingCustomVersion(const FGuid& key)
{
	if (IsSaving() && !FindCustomVersion(key))
	{
		if (const FCustomVersionRegistration* registration = FCustomVersionRegistration::Find(key))
		{
			SetCustomVersion(key, registration->GetLatestVersion(), registration->GetFriendlyName());
		}
	}
}
