#include "Conveyors/QPConveyorItemRendererWriter.h"

#include "Engine/Texture2D.h"

#include <limits>
#include <string.h>

static constexpr int32 NumChannels = 4;

int32 QPConveyorItemRendererWriter::GetBPPSize(EPixelFormat format)
{
	return GetNumComponentsByFormat(format) / NumChannels;
}

int32 QPConveyorItemRendererWriter::GetNumComponentsByFormat(EPixelFormat format)
{
	const int32 numBytes = GetBytesPerPixel(format);
	check(numBytes >= NumChannels);
	return numBytes;
}

static void CreateTexture(TObjectPtr<UTexture2D>& out_texture, EPixelFormat format, int32 width, int32 height, FName name)
{
	out_texture = UTexture2D::CreateTransient(width, height, format, name);
	check(out_texture);
	// Values of neighboring pixels must not be mixed.
	out_texture->Filter = TF_Nearest;
	out_texture->UpdateResource();
}

void QPConveyorItemRendererWriter::SetupBuffer(
	TObjectPtr<UTexture2D>& out_texture, TArray<uint8>& out_buffer, EPixelFormat format, int32 width, int32 height, FName name)
{
	CreateTexture(out_texture, format, width, height, name);
	out_buffer.Reset();
	out_buffer.SetNumZeroed(width * height * GetNumComponentsByFormat(format));
}

void QPConveyorItemRendererWriter::ResizeBuffer(
	TObjectPtr<UTexture2D>& inout_texture, TArray<uint8>& inout_buffer, int32 width, int32 height, FName name)
{
	check(inout_texture);
	const EPixelFormat format = inout_texture->PixelFormat;
	CreateTexture(inout_texture, format, width, height, name);
	inout_buffer.SetNumZeroed(width * height * GetNumComponentsByFormat(format));
}

template <typename T>
static void WritePixel(const float (&values)[NumChannels], TArray<uint8>& inout_buffer, int32 pixel)
{
	T channels[NumChannels];
	for (int32 index = 0; index < NumChannels; ++index)
	{
		using FLimits = std::numeric_limits<T>;
		channels[index] = T(FMath::Clamp(values[index], float(FLimits::lowest()), float(FLimits::max())));
	}
	check(pixel >= 0 && (pixel + 1) * int32(sizeof(channels)) <= inout_buffer.Num());
	memcpy(inout_buffer.GetData() + pixel * sizeof(channels), channels, sizeof(channels));
}

void QPConveyorItemRendererWriter::PackValue(
	float x, float y, float z, float w, TArray<uint8>& inout_buffer, int32 pixel, int32 bytesPerPixel)
{
	const float values[] = {x, y, z, w};
	switch (bytesPerPixel)
	{
	case 4:
		WritePixel<uint8>(values, inout_buffer, pixel);
		break;
	case 8:
		WritePixel<uint16>(values, inout_buffer, pixel);
		break;
	case 16:
		WritePixel<float>(values, inout_buffer, pixel);
		break;
	default:
		break;
	}
}

void QPConveyorItemRendererWriter::FlushBuffer(
	UTexture2D& texture, TArray<uint8>& inout_buffer, const FVector4& region, bool isUploaded)
{
	const int32 width = texture.GetSizeX();
	const int32 height = texture.GetSizeY();
	const int32 bytesPerPixel = GetNumComponentsByFormat(texture.PixelFormat);
	if (isUploaded)
	{
		check(inout_buffer.Num() == width * height * bytesPerPixel);
		const FIntPoint to(FMath::Clamp(int32(region.X), 0, width), FMath::Clamp(int32(region.Y), 0, height));
		const FIntPoint from(FMath::Clamp(int32(region.Z), 0, width), FMath::Clamp(int32(region.W), 0, height));
		const FUpdateTextureRegion2D part{
			uint32(to.X), uint32(to.Y), from.X, from.Y, uint32(width - from.X), uint32(height - from.Y)};
		texture.UpdateTextureRegions(0, 1, &part, uint32(width * bytesPerPixel), uint32(bytesPerPixel), inout_buffer.GetData());
	}
	memset(inout_buffer.GetData(), 0, inout_buffer.Num());
}
