#pragma once

#include "Containers/String.h"
#include "Templates/Atomic.h"

struct UCollator;
struct UNumberFormatter;

/** A language with its regional conventions, identified by a name such as "en-US". Cultures are never deleted. Any thread may use them. */
class ENGINE_API FCulture
{
public:
	const FString& GetName() const { return Name; }

	/** Compares two texts in dictionary order. The result is negative if `a` comes first, and 0 if they are equal. */
	int32 Compare(FStringView a, FStringView b, ESearchCase searchCase) const;
	FString ToLower(const FString& text) const;
	FString ToUpper(const FString& text) const;
	/** Formats a number with digit groups and at most three decimal places. */
	FString FormatNumber(int64 number) const;
	FString FormatNumber(double number) const;

private:
	friend class FInternationalization;
	explicit FCulture(const FString& name);
	FCulture(const FCulture&) = delete;
	FCulture& operator=(const FCulture&) = delete;

	FString Name;
	UCollator* Collator;
	UCollator* CaselessCollator;
	UNumberFormatter* Numbers;
};

/** Current culture of all texts in this process. Changed on the game thread, read on any thread. */
class ENGINE_API FInternationalization
{
public:
	static FInternationalization& Get();

	/** Accepts "de-DE" as well as "de_de". Returns false and changes nothing if the name is unknown or empty. */
	bool SetCurrentCulture(const FString& name);

	const FCulture* GetCurrentCulture() const { return Current.Load(EMemoryOrder::Acquire); }
	const FCulture* GetCurrentLanguage() const { return GetCurrentCulture(); }
	/** Returns the culture that was set on this computer when the program started. */
	const FCulture* GetDefaultCulture() const { return Default; }
	const FCulture* GetDefaultLanguage() const { return Default; }

private:
	FInternationalization();
	const FCulture* FindOrOpen(const FString& name);

	const FCulture* Default;
	TAtomic<const FCulture*> Current;
	/** All cultures that were current at any time. Owned by this object. */
	TArray<const FCulture*> Cultures;
};
