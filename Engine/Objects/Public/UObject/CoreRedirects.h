#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "UObject/NameTypes.h"

/** What a redirect is about. */
enum class ECoreRedirectFlags : uint32
{
	None = 0,
	Type_Object = 1u << 0,
	Type_Class = 1u << 1,
	Type_Struct = 1u << 2,
	Type_Package = 1u << 3,
	/** Nothing took the old one's place. */
	Category_Removed = 1u << 8,
};
ENUM_CLASS_FLAGS(ECoreRedirectFlags)

/** A path in its three parts. Parts of a redirect that are none stand for any. */
struct ENGINE_API FCoreRedirectObjectName
{
	FName ObjectName;
	FName OuterName;
	FName PackageName;

	FCoreRedirectObjectName() = default;
	FCoreRedirectObjectName(FName objectName, FName outerName, FName packageName)
		: ObjectName(objectName), OuterName(outerName), PackageName(packageName)
	{
	}
	/** "/Game/Parts/Plate.Plate_C" */
	explicit FCoreRedirectObjectName(const FString& path);

	FString ToString() const;
	bool operator==(const FCoreRedirectObjectName&) const = default;
};

struct FCoreRedirect
{
	ECoreRedirectFlags Flags = ECoreRedirectFlags::None;
	FCoreRedirectObjectName OldName;
	FCoreRedirectObjectName NewName;
};

/**
 * What became of content that was renamed or removed.
 *
 * The table comes from the section "CoreRedirects" of the engine configuration: lines like
 * `+ClassRedirects=(OldName="/Game/A.A_C",NewName="/Game/B.B_C")`, also ObjectRedirects, StructRedirects and PackageRedirects;
 * `(OldName="...",Removed=true)` for what is gone. Any thread may ask.
 */
class ENGINE_API FCoreRedirects
{
public:
	static bool IsKnownMissing(const FCoreRedirectObjectName& name, ECoreRedirectFlags type);
	/** The name itself when nothing is known of it. */
	static FCoreRedirectObjectName GetRedirectedName(ECoreRedirectFlags type, const FCoreRedirectObjectName& name);

	/** Adds to the table, under a name by which it can be taken out again. Game thread, while nobody else asks. */
	static void AddRedirectList(const TArray<FCoreRedirect>& redirects, const FString& source);
	static void RemoveRedirectList(const FString& source);
};
