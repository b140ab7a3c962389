#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "UObject/NameTypes.h"

/** Types of content to which a redirect applies. */
enum class ECoreRedirectFlags : uint32
{
	None = 0,
	Type_Object = 1u << 0,
	Type_Class = 1u << 1,
	Type_Struct = 1u << 2,
	Type_Package = 1u << 3,
	/** The content was removed without a replacement. */
	Category_Removed = 1u << 8,
};
ENUM_CLASS_FLAGS(ECoreRedirectFlags)

/** Path of an object in three parts. In a redirect, an empty part matches any name. */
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
	/** Parses a path such as "/Game/Parts/Plate.Plate_C". */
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
 * Redirects from the old paths of content that was renamed or removed.
 *
 * They are read from the section "CoreRedirects" of the engine configuration, from lines such as
 * `+ClassRedirects=(OldName="/Game/A.A_C",NewName="/Game/B.B_C")`. There are also ObjectRedirects, StructRedirects and PackageRedirects.
 * `(OldName="...",Removed=true)` marks removed content. Any thread may search the redirects.
 */
class ENGINE_API FCoreRedirects
{
public:
	static bool IsKnownMissing(const FCoreRedirectObjectName& name, ECoreRedirectFlags type);
	/** Returns the name itself if there is no redirect for it. */
	static FCoreRedirectObjectName GetRedirectedName(ECoreRedirectFlags type, const FCoreRedirectObjectName& name);

	/** Adds redirects. RemoveRedirectList removes them by `source`. Game thread only, while no other thread searches the redirects. */
	static void AddRedirectList(const TArray<FCoreRedirect>& redirects, const FString& source);
	static void RemoveRedirectList(const FString& source);
};
