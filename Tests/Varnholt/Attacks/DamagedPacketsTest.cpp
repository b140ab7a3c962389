#include "AttackedServer.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Mangle.h"
#include "NetLine.h"
#include "Templates/Casts.h"
#include "UObject/Class.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"

namespace
{
	/** Damages, repeats, delays and withholds what an honest client sends. Everything arrives with a valid checksum. */
	class FDamagedLine
	{
	public:
		/** @param damageShare   share of the client's own messages that are damaged */
		FDamagedLine(int32 seed, float damageShare) : Random(seed), DamageShare(damageShare) {}
		~FDamagedLine();

		void Attach(UNetDriver& driver);
		/** Sends old messages again. Most of them are damaged. */
		void Repeat(FNetLine& line, int32 count);
		/** Returns true some time after a packet was damaged. The server may ignore all later packets, so the client has to join again. */
		bool IsBroken() const { return FirstDamagedPacket > 0 && NumPackets > FirstDamagedPacket + 100; }

	private:
		struct FBits
		{
			TArray<uint8> Bytes;
			int64 Num = 0;
		};

		void SendMessage(const FNetBitWriter& message, TFunctionRef<void(const FNetBitWriter&)> send);
		void SendPacket(TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send);
		bool IsChosen(float share) { return Random.FRand() < share; }

		static FNetBitWriter Write(const FBits& bits);
		static FBits Cut(const FBits& bits, int64 begin, int64 end);
		static FBits Join(std::initializer_list<FBits> parts);
		/** Returns a damaged message that the server can nearly always read. It disconnects clients whose messages it cannot read. */
		FBits Damage(const FBits& bits);
		FBits DamageOnce(FBits bits);
		/** Returns false if the server cannot read this message. `outFunction` is the called function, if any. */
		bool IsReadable(const FBits& bits, const UFunction*& outFunction) const;
		void Remember(const FBits& bits);

		FRandomStream Random;
		const float DamageShare;
		TWeakObjectPtr<UNetDriver> Driver;
		/** The last messages of each function, and under null those that are no calls. */
		TMap<const UFunction*, TArray<FBits>> Known;
		TArray<const UFunction*> Functions;
		/** Messages and packets that are held back and sent later. */
		TArray<FBits> Held;
		TArray<TArray<uint8>> HeldPackets;
		int64 NumPackets = 0;
		/** Number of packets that had been sent when one was damaged for the first time. 0 if none was. */
		int64 FirstDamagedPacket = 0;
	};
}

FDamagedLine::~FDamagedLine()
{
	if (UNetDriver* const driver = Driver.Get(true))
	{
		driver->Interference.Reset();
	}
}

void FDamagedLine::Attach(UNetDriver& driver)
{
	Driver = &driver;
	if (!driver.Interference)
	{
		driver.Interference = MakeUnique<FNetInterference>();
	}
	driver.Interference->SendMessage = [this](const FNetBitWriter& message, TFunctionRef<void(const FNetBitWriter&)> send)
	{ SendMessage(message, send); };
	driver.Interference->SendPacket = [this](TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send)
	{ SendPacket(packet, send); };
}

void FDamagedLine::Remember(const FBits& bits)
{
	constexpr int32 maxPerFunction = 16;
	const UFunction* function = nullptr;
	IsReadable(bits, function);
	TArray<FBits>* known = Known.Find(function);
	if (!known)
	{
		Functions.Add(function);
		known = &Known.Add(function);
	}
	if (known->Num() == maxPerFunction)
	{
		known->RemoveAt(Random.RandHelper(maxPerFunction));
	}
	known->Add(bits);
}

void FDamagedLine::SendMessage(const FNetBitWriter& message, TFunctionRef<void(const FNetBitWriter&)> send)
{
	const FBits bits = {*message.GetBuffer(), message.GetNumBits()};
	Remember(bits);
	if (!IsChosen(DamageShare))
	{
		send(message);
	}
	else if (const int32 choice = Random.RandHelper(8); choice == 0)
	{
		Held.Add(bits);
	}
	else if (choice == 1)
	{
		for (int32 times = Random.RandHelper(20); times > 0; --times)
		{
			send(message);
		}
	}
	else
	{
		send(Write(Damage(bits)));
	}
	if (!Held.IsEmpty() && IsChosen(0.05f))
	{
		send(Write(Held[0]));
		Held.RemoveAt(0);
	}
}

void FDamagedLine::Repeat(FNetLine& line, int32 count)
{
	for (; count > 0 && !Functions.IsEmpty(); --count)
	{
		const TArray<FBits>& known = Known[Functions[Random.RandHelper(Functions.Num())]];
		const FBits message = known[Random.RandHelper(known.Num())];
		line.Send(Write(IsChosen(0.2f) ? message : Damage(message)));
	}
}

FNetBitWriter FDamagedLine::Write(const FBits& bits)
{
	FNetBitWriter message;
	message.SerializeBits(const_cast<uint8*>(bits.Bytes.GetData()), bits.Num);
	return message;
}

FDamagedLine::FBits FDamagedLine::Cut(const FBits& bits, int64 begin, int64 end)
{
	FBitReader in(bits.Bytes.GetData(), bits.Num);
	FBits part;
	part.Bytes.SetNumZeroed(int32(FMath::Max(begin, end - begin) / 8 + 1));
	in.SerializeBits(part.Bytes.GetData(), begin);
	in.SerializeBits(part.Bytes.GetData(), end - begin);
	part.Num = end - begin;
	return part;
}

FDamagedLine::FBits FDamagedLine::Join(std::initializer_list<FBits> parts)
{
	FBitWriter out;
	for (const FBits& part : parts)
	{
		out.SerializeBits(const_cast<uint8*>(part.Bytes.GetData()), part.Num);
	}
	return {*out.GetBuffer(), out.GetNumBits()};
}

bool FDamagedLine::IsReadable(const FBits& bits, const UFunction*& outFunction) const
{
	// Reads the message as the server does (see RemoteCalls.cpp), but does not run the call.
	const UNetConnection* const connection = Driver.IsValid() ? Driver->ServerConnection.Get() : nullptr;
	if (!connection)
	{
		return true;
	}
	FNetBitReader in(connection->PackageMap, bits.Bytes.GetData(), bits.Num);
	uint32 kind = 0, number = 0;
	in.SerializeInt(kind, uint32(ENetMessage::Count));
	if (ENetMessage(kind) == ENetMessage::LevelShown)
	{
		FString level;
		in << level;
		in.ReadBit();
		return !in.IsError();
	}
	if (ENetMessage(kind) != ENetMessage::Call)
	{
		return false;
	}
	UObject* target = nullptr;
	in << target;
	if (!target)
	{
		return !in.IsError();
	}
	TArray<UFunction*> functions;
	for (const UStruct* type = GetParentNativeClass(target->GetClass()); type; type = type->GetSuperStruct())
	{
		for (UField* field = type->Children; field; field = field->Next)
		{
			UFunction* const function = Cast<UFunction>(field);
			if (function && function->HasAnyFunctionFlags(FUNC_Net))
			{
				functions.Add(function);
			}
		}
	}
	in.SerializeInt(number, uint32(functions.Num()));
	if (in.IsError() || !functions.IsValidIndex(int32(number)) || !functions[int32(number)]->HasAnyFunctionFlags(FUNC_NetServer))
	{
		return false;
	}
	outFunction = functions[int32(number)];
	FStructOnScope arguments(outFunction);
	for (TFieldIterator<FProperty> argument(outFunction); argument && !in.IsError(); ++argument)
	{
		argument->NetSerializeItem(in, in.PackageMap, argument->ContainerPtrToValuePtr<void>(arguments.GetStructMemory()));
	}
	return !in.IsError();
}

FDamagedLine::FBits FDamagedLine::Damage(const FBits& bits)
{
	constexpr float UnreadableShare = 0.002f;
	const UFunction* function = nullptr;
	FBits damaged = DamageOnce(bits);
	for (int32 tries = 20; tries > 0 && !IsReadable(damaged, function) && !IsChosen(UnreadableShare); --tries)
	{
		damaged = DamageOnce(bits);
	}
	return damaged;
}

FDamagedLine::FBits FDamagedLine::DamageOnce(FBits bits)
{
	static const int64 numbers[] = {0, 1, -1, 127, 128, 255, 65535, 0x200000, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN,
		0x7FF0000000000000, 0x7F800000, 0x447A000000000000};
	const UFunction* function = nullptr;
	IsReadable(bits, function);
	const TArray<FBits>& similar = Known.Contains(function) ? Known[function] : Known[Functions[0]];
	for (int32 changes = Random.RandRange(1, 2); changes > 0 && bits.Num > 8; --changes)
	{
		const int64 begin = Random.RandRange(0, int32(bits.Num) - 1);
		const int64 end = FMath::Min<int64>(bits.Num, begin + (8 << Random.RandHelper(7)));
		const FBits before = Cut(bits, 0, begin), after = Cut(bits, end, bits.Num);
		const int32 choice = Random.RandHelper(16);
		if (choice < 4)
		{
			bits.Bytes[int32(begin / 8)] ^= 1 << begin % 8;
		}
		else if (choice < 11)
		{
			// Takes a value, an object or a whole argument from another call of this function.
			const FBits& other = similar[Random.RandHelper(similar.Num())];
			bits = Join({before, Cut(other, FMath::Min(begin, other.Num), FMath::Min(end, other.Num)), after});
		}
		else if (choice < 14)
		{
			const int64 number = numbers[Random.RandHelper(int32(std::size(numbers)))];
			FBits value;
			value.Bytes.SetNum(sizeof(number));
			FMemory::Memcpy(value.Bytes.GetData(), &number, sizeof(number));
			value.Num = FMath::Min<int64>(end - begin, 64);
			bits = Join({before, value, Cut(bits, begin + value.Num, bits.Num)});
		}
		else if (choice == 14)
		{
			// Repeats a part, for example the elements of a list.
			const FBits part = Cut(bits, begin, end);
			bits = Join({before, part, part, part, after});
		}
		else
		{
			bits = before;
		}
	}
	return bits;
}

void FDamagedLine::SendPacket(TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send)
{
	/** Size of the session id, which stays valid. Otherwise, the server would not know to which connection the packet belongs. */
	constexpr int32 SessionBytes = 4;
	++NumPackets;
	const int32 choice = Random.RandHelper(4000);
	if (choice < 50)
	{
		HeldPackets.Add(TArray<uint8>(packet));
	}
	else if (choice < 100)
	{
		for (int32 times = 5; times > 0; --times)
		{
			send(packet);
		}
	}
	else if (choice == 100)
	{
		// Damages the confirmations, the position of a part, or the ordered messages themselves.
		TArray<uint8> damaged(packet);
		const int32 begin = Random.RandRange(SessionBytes, damaged.Num() - 1);
		const int32 end = FMath::Min(damaged.Num(), begin + Random.RandRange(1, 4));
		for (int32 index = Random.RandHelper(2) ? begin : SessionBytes + begin % 12; index < end; ++index)
		{
			damaged[index] = uint8(Random.RandHelper(256));
		}
		send(damaged);
		FirstDamagedPacket = FirstDamagedPacket ? FirstDamagedPacket : NumPackets;
	}
	else if (choice > 120)
	{
		send(packet);
	}
	if (!HeldPackets.IsEmpty() && Random.RandHelper(40) == 0)
	{
		send(HeldPackets[0]);
		HeldPackets.RemoveAt(0);
	}
}

namespace
{
	/** A client that joins again and again, while its messages are already damaged. */
	class FDamagedVisitor
	{
	public:
		FDamagedVisitor(FNetBench& bench, int32 seed) : Bench(bench), Seed(seed) {}
		~FDamagedVisitor() { Leave(); }
		void Tick();

	private:
		void Leave();

		FNetBench& Bench;
		int32 Seed;
		FNetMachine* Machine = nullptr;
		TUniquePtr<FDamagedLine> Line;
		int32 NumFrames = 0;
	};
}

void FDamagedVisitor::Leave()
{
	if (Machine)
	{
		Bench.RemoveClient(*Machine);
		Machine = nullptr;
	}
}

void FDamagedVisitor::Tick()
{
	constexpr int32 FramesPerVisit = 4 * FNetBench::Second;
	if (NumFrames++ % FramesPerVisit == 0)
	{
		Leave();
		Line = MakeUnique<FDamagedLine>(++Seed, 0.2f);
		Machine = &Bench.StartClient(TEXT("?Name=Trudy"));
	}
	const UPendingNetGame* const pending = Machine->GetGameInstance().GetWorldContext()->PendingNetGame;
	if (pending && !pending->NetDriver->Interference)
	{
		Line->Attach(*pending->NetDriver);
	}
}

TEST_F(Attacks, WithDamagedPackets)
{
	constexpr int32 MessagesPerFrame = 5;
	int32 seed = GetMangleSeed() * 1000;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			UNetDriver& driver = *machine->GetNetDriver();
			const TSharedRef<FDamagedLine> line = MakeShared<FDamagedLine>(++seed, 0.02f);
			line->Attach(driver);
			const TSharedRef<FDamagedVisitor> trudy = MakeShared<FDamagedVisitor>(Bench, seed * 100);
			// The camp has no levels that a client could show or hide. So this message would be missing.
			FNetBitWriter message = driver.ServerConnection->GetLine().Begin(ENetMessage::LevelShown);
			FString level = TEXT("Camp");
			message << level;
			message.WriteBit(1);
			driver.ServerConnection->GetLine().Send(message);
			return [&, line, trudy]
			{
				trudy->Tick();
				line->Repeat(driver.ServerConnection->GetLine(), MessagesPerFrame);
				if (line->IsBroken())
				{
					machine.Do(
						[&] { driver.OnConnectionLost(*driver.ServerConnection, ENetworkFailure::ConnectionLost, FString()); });
				}
			};
		});
}
