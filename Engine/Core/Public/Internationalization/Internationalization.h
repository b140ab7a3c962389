#pragma once

#include "Containers/String.h"
#include "Templates/Atomic.h"

struct UCollator;
struct UNumberFormatter;

/** A language with its regional habits, known by a name such as "en-US". Lives to the end of the process; any thread may ask it. */
class ENGINE_API FCulture
{
public:
	const FString& GetName() const { return Name; }

	/** Below, at or above 0 in the order of this culture's dictionaries. */
	int32 Compare(FStringView a, FStringView b, ESearchCase searchCase) const;
	FString ToLower(const FString& text) const;
	FString ToUpper(const FString& text) const;
	/** Groups digits and marks the fraction, of which it keeps three digits. */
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

/** Which culture the texts of this process follow. Changed on the game thread, read on any. */
class ENGINE_API FInternationalization
{
public:
	static FInternationalization& Get();

	/** Takes "de-DE" as well as "de_de". An unknown or empty name changes nothing and answers false. */
	bool SetCurrentCulture(const FString& name);

	const FCulture* GetCurrentCulture() const { return Current.Load(EMemoryOrder::Acquire); }
	const FCulture* GetCurrentLanguage() const { return GetCurrentCulture(); }
	/** What the machine was set to when the process began. */
	const FCulture* GetDefaultCulture() const { return Default; }
	const FCulture* GetDefaultLanguage() const { return Default; }

private:
	FInternationalization();
	const FCulture* FindOrOpen(const FString& name);

	const FCulture* Default;
	TAtomic<const FCulture*> Current;
	/** All that were ever current. */
	TArray<const FCulture*> Cultures;
};
