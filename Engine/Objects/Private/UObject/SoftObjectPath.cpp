#include "UObject/SoftObjectPath.h"
#include "Serialization/Archive.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"
#include "UObject/PropertyText.h"

namespace
{
	/** Returns "/Game/A.A" for "Class'/Game/A.A'", an empty text for "None", and any other text unchanged. */
	FStringView StripExportText(FStringView path)
	{
		path = path.TrimStartAndEnd();
		int32 quote;
		if (path.Len() > 1 && path.EndsWith(TEXT("'")) && path.FindChar(u'\'', quote) && quote < path.Len() - 1)
		{
			path = path.Mid(quote + 1, path.Len() - quote - 2);
			if (path.Len() > 1 && path.StartsWith(TEXT("\"")) && path.EndsWith(TEXT("\"")))
			{
				path = path.Mid(1, path.Len() - 2);
			}
		}
		return path == TEXT("None") ? FStringView() : path;
	}

	/** Returns the text before the first separator. Sets `rest` to the text after the separator. */
	FStringView TakeUntil(FStringView& rest, FStringView separators)
	{
		int32 length = 0;
		int32 unused;
		while (length < rest.Len() && !separators.FindChar(rest[length], unused))
		{
			++length;
		}
		const FStringView taken = rest.Left(length);
		rest = rest.Mid(length + 1);
		return taken;
	}
}

FTopLevelAssetPath::FTopLevelAssetPath(const UObject* object)
{
	if (object)
	{
		const UObject* const outer = object->GetOuter();
		checkf(!outer || !outer->GetOuter(), TEXT("%s does not lie directly in a package."), *object->GetPathName());
		PackageName = outer ? outer->GetFName() : object->GetFName();
		AssetName = outer ? object->GetFName() : FName();
	}
}

bool FTopLevelAssetPath::TrySetPath(FStringView path)
{
	Reset();
	FStringView rest = StripExportText(path);
	const FStringView package = TakeUntil(rest, TEXT("."));
	int32 separator;
	if (package.IsEmpty() || rest.FindChar(u'.', separator) || rest.FindChar(u':', separator))
	{
		return false;
	}
	PackageName = FName(package);
	AssetName = FName(rest);
	return true;
}

void FTopLevelAssetPath::AppendString(FString& out) const
{
	if (IsValid())
	{
		PackageName.AppendString(out);
		if (!AssetName.IsNone())
		{
			out.AppendChar(u'.');
			AssetName.AppendString(out);
		}
	}
}

FString FTopLevelAssetPath::ToString() const
{
	FString text;
	AppendString(text);
	return text;
}

int32 FTopLevelAssetPath::Compare(const FTopLevelAssetPath& other) const
{
	const int32 order = PackageName.Compare(other.PackageName);
	return order != 0 ? order : AssetName.Compare(other.AssetName);
}

FArchive& operator<<(FArchive& archive, FTopLevelAssetPath& path)
{
	FString text = path.ToString();
	archive << text;
	if (archive.IsLoading())
	{
		path.TrySetPath(text);
	}
	return archive;
}

FSoftObjectPath::FSoftObjectPath(const UObject* object)
{
	const UObject* asset = object;
	while (asset && asset->GetOuter() && asset->GetOuter()->GetOuter())
	{
		asset = asset->GetOuter();
	}
	AssetPath = FTopLevelAssetPath(asset);
	if (asset != object)
	{
		SubPathString = object->GetPathName(asset);
	}
}

void FSoftObjectPath::SetPath(FStringView path)
{
	FStringView rest = StripExportText(path);
	const FStringView package = TakeUntil(rest, TEXT("."));
	const FStringView asset = TakeUntil(rest, TEXT(".:"));
	AssetPath = package.IsEmpty() ? FTopLevelAssetPath() : FTopLevelAssetPath(FName(package), FName(asset));
	SubPathString = FString(rest);
}

FString FSoftObjectPath::GetLongPackageName() const
{
	return AssetPath.IsNull() ? FString() : AssetPath.GetPackageName().ToString();
}

FString FSoftObjectPath::GetAssetName() const
{
	return AssetPath.GetAssetName().IsNone() ? FString() : AssetPath.GetAssetName().ToString();
}

FString FSoftObjectPath::ToString() const
{
	FString text;
	AssetPath.AppendString(text);
	if (!SubPathString.IsEmpty())
	{
		text.AppendChar(u':');
		text += SubPathString;
	}
	return text;
}

void FSoftObjectPath::ExportTextItem(FString& out, uint32 portFlags) const
{
	FPropertyText::WriteWord(out, IsNull() ? FString(TEXT("None")) : ToString(), portFlags);
}

bool FSoftObjectPath::ImportTextItem(const TCHAR*& text, uint32 portFlags)
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	if (end)
	{
		text = end;
		SetPath(word);
	}
	return end != nullptr;
}

UObject* FSoftObjectPath::ResolveObject() const
{
	if (IsNull())
	{
		return nullptr;
	}
	UObject* object = StaticFindObjectFast(nullptr, nullptr, AssetPath.GetPackageName());
	if (object && !AssetPath.GetAssetName().IsNone())
	{
		object = StaticFindObjectFast(nullptr, object, AssetPath.GetAssetName());
	}
	return object && !SubPathString.IsEmpty() ? StaticFindObject(nullptr, object, *SubPathString) : object;
}

UObject* FSoftObjectPath::TryLoad() const
{
	return IsNull() ? nullptr : StaticLoadObject(UObject::StaticClass(), nullptr, *ToString());
}

FSoftClassPath::FSoftClassPath(const UClass* type) : FSoftObjectPath(static_cast<const UObject*>(type)) {}

UClass* FSoftClassPath::ResolveClass() const
{
	return Cast<UClass>(ResolveObject());
}

UClass* FSoftClassPath::TryLoadClass(const UClass* base) const
{
	return IsNull() ? nullptr : StaticLoadClass(base, nullptr, *ToString());
}
