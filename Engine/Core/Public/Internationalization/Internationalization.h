#pragma once

#include "Containers/String.h"

/** A language with its regional habits, known by a name such as "en-US". */
class ENGINE_API FCulture
{
public:
	explicit FCulture(FString name) : Name(static_cast<FString&&>(name)) {}
	const FString& GetName() const { return Name; }

private:
	FString Name;
};

/** Which culture the texts of this process follow. Changed on the game thread, read on any. */
class ENGINE_API FInternationalization
{
public:
	static FInternationalization& Get();

	/** Takes any spelling of a known culture. An unknown or empty name changes nothing and answers false. */
	bool SetCurrentCulture(const FString& name);

	/** Cultures live to the end of the process. */
	const FCulture* GetCurrentCulture() const;
	const FCulture* GetCurrentLanguage() const;
	/** What the machine was set to when the process began. */
	const FCulture* GetDefaultCulture() const;
	const FCulture* GetDefaultLanguage() const;

private:
	FInternationalization();
	~FInternationalization() = delete;
};
