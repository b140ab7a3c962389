// Debug output of the railway

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "HAL/IConsoleManager.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadFunctionLibrary.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainScheduler.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Railways/RailroadNavigation.h"
#include "Railways/TrainConstants.h"

static TAutoConsoleVariable<int32> DebuggedTrainIndex(TEXT("Trains.DebuggedTrainIndex"), 0,
	TEXT("Set the train index to display debug information for in the ShowDebug Trains output.\n"));

namespace
{
	constexpr float Metres = 0.01f;
	constexpr float Tonnes = 0.001f;
	constexpr float Kilonewtons = 0.00001f;
	constexpr float KilometresPerHour = 0.036f;

	template <typename EnumType>
	FString GetEnumName(EnumType value)
	{
		return StaticEnum<EnumType>()->GetNameStringByValue(int64(value));
	}

	/** Converts a slope to percent. Slopes are limited to 45 degrees, because trains cannot use steeper ones. */
	float GetPercent(float radians)
	{
		return 100 * FMath::Tan(FMath::Min(FMath::Abs(radians), UE_PI / 4));
	}

	FString GetConnectionName(const UQPRailroadTrackConnectionComponent* connection)
	{
		return FString::Printf(
			TEXT("%s::%s"), *GetNameSafe(connection ? connection->GetTrack() : nullptr), *GetNameSafe(connection));
	}

	/** Draws the texts side by side. */
	void DrawRow(FDisplayDebugManager& lines, const TArray<FString>& texts, float width)
	{
		const float y = lines.GetYPos();
		for (int32 index = 0; index < texts.Num(); ++index)
		{
			lines.SetYPos(y);
			lines.DrawString(texts[index], float(index) * width);
		}
	}

	void EndGroup(FDisplayDebugManager& lines, float gap)
	{
		lines.ShiftYDrawPosition(gap);
		lines.AddColumnIfNeeded();
	}

	void DrawTracks(const TArray<AQPBuildableRailroadTrack*>& tracks, const FColor& color1, const FColor& color2, float thickness)
	{
		for (AQPBuildableRailroadTrack* const track : tracks)
		{
			UQPRailroadFunctionLibrary::DrawDebugTrackStriped(track, 0, track->GetLength(), color1, color2, thickness);
		}
	}
}

void AQPRailroadSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	canvas->DisplayDebugManager.SetFont(GEngine->GetSmallFont());
	canvas->DisplayDebugManager.SetDrawColor(FColor::White);
	if (info.IsDisplayOn(TEXT("Stations")))
	{
		Debug_DisplayStations(canvas);
	}
	if (info.IsDisplayOn(TEXT("Trains")))
	{
		Debug_DisplayTrains(canvas, info, yl, yPos);
	}
	if (info.IsDisplayOn(TEXT("Tracks")))
	{
		Debug_DisplayTrackGraphs(canvas);
	}
	if (info.IsDisplayOn(TEXT("TrainSignals")))
	{
		Debug_DrawSignalBlocks(canvas);
	}
	if (info.IsDisplayOn(TEXT("TrainScheduler")))
	{
		if (mTrainScheduler)
		{
			mTrainScheduler->DisplayDebug(canvas, info, yl, yPos);
		}
		else
		{
			canvas->DisplayDebugManager.DrawString(TEXT("No train scheduler present."));
		}
	}
	if (info.IsDisplayOn(TEXT("TrainReservations")))
	{
		Debug_DrawReservations(canvas);
	}
}

void AQPRailroadSubsystem::Debug_DisplayStations(UCanvas* canvas) const
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(FString::Printf(TEXT("Stations: %i"), mTrainStationIdentifiers.Num()));
	for (const AQPTrainStationIdentifier* const station : mTrainStationIdentifiers)
	{
		if (station)
		{
			lines.DrawString(
				FString::Printf(TEXT("%s, Station: %s, Name: %s, Track: %i"), *station->GetName(),
					*GetNameSafe(station->GetStation()), *station->GetStationName().ToString(), station->GetTrackGraphID()),
				8);
		}
	}
	EndGroup(lines, 10);
}

static void DisplayLookAhead(FDisplayDebugManager& lines, const FTrainAtcData& atc, float maxSpeed)
{
	lines.DrawString(FString::Printf(TEXT("ATC (%i points)"), atc.TargetPoints.Num()));
	if (atc.Path)
	{
		lines.DrawString(
			FString::Printf(TEXT("Path Segment: %i of %i"), atc.CurrentPathSegment, atc.Path->PathPoints.Num() - 1), 8);
	}
	lines.DrawString(FString::Printf(TEXT("ATC Speed: %i, Target: %i"), FMath::RoundToInt(atc.Speed * KilometresPerHour),
						 FMath::RoundToInt(atc.TargetSpeed * KilometresPerHour)),
		8);
	lines.DrawString(
		FString::Printf(TEXT("ATC Current: %s, Dist: %.2f, Brake Dist: %.2f"), *GetConnectionName(atc.CurrentConnection.Get()),
			atc.CurrentConnectionDistance * Metres, atc.BrakeDistance * Metres),
		8);
	const FTrainAtcData::FRestrictiveSignal& stop = atc.NextRestrictiveSignal;
	lines.DrawString(FString::Printf(TEXT("ATC Restrictive: %s, Dist: %.2f, Spd: %.2f, Grade: %.1f %%, Stop Offset: %.1f"),
						 *GetConnectionName(stop.Connection.Get()), stop.Distance * Metres, stop.ApproachSpeed * Metres,
						 stop.Grade * Metres, stop.StopOffset * Metres),
		8);
	for (int32 index = 0; index < FMath::Min(atc.TargetPoints.Num(), 3); ++index)
	{
		const FTrainAtcPoint& point = atc.TargetPoints[index];
		const bool isFree = point.Aspect == ERailroadSignalAspect::RSA_None || point.Aspect == ERailroadSignalAspect::RSA_Clear;
		lines.DrawString(FString::Printf(TEXT("ATC %i: %s, Dist: %i m, Grade: %.1f %%, Spd: %i, Sig: %s"), index,
							 *GetConnectionName(point.TrackConnection), FMath::RoundToInt(point.Distance * Metres),
							 GetPercent(FMath::Asin(FMath::Clamp(point.Grade, -1.f, 1.f))),
							 isFree ? FMath::RoundToInt(maxSpeed * KilometresPerHour) : 0, *GetEnumName(point.Aspect)),
			8);
	}
	EndGroup(lines, 5);
}

namespace
{
	/** A column with one value for each vehicle, and a total. */
	struct FColumn
	{
		enum ETotal
		{
			Sum,
			Mean,
			/** Sum in which the values of vehicles with reversed orientation are subtracted. */
			SumOfDirected
		};

		const TCHAR* Title;
		ETotal Total;
		float (*Get)(const UQPRailroadVehicleMovementComponent&);
		FString (*Show)(float);
	};

	FString ShowTonnes(float value)
	{
		return FString::Printf(TEXT("%.1f t"), value * Tonnes);
	}
	FString ShowForce(float value)
	{
		return FString::Printf(TEXT("%.1f kN"), value * Kilonewtons);
	}
	FString ShowPower(float value)
	{
		return FString::Printf(TEXT("%.1f MW"), value);
	}

	using FMovement = UQPRailroadVehicleMovementComponent;
	const UQPPowerInfoComponent* FindPower(const FMovement& movement)
	{
		const AQPLocomotive* const locomotive = Cast<AQPLocomotive>(movement.GetOwner());
		return locomotive ? locomotive->GetPowerInfo() : nullptr;
	}

	const FColumn Columns[] = {
		{TEXT("Mass"), FColumn::Sum, [](const FMovement& movement) { return movement.GetTareMass(); }, ShowTonnes},
		{TEXT("Payload"), FColumn::Sum, [](const FMovement& movement) { return movement.GetPayloadMass(); }, ShowTonnes},
		{TEXT("Velocity"), FColumn::Mean, [](const FMovement& movement) { return movement.GetForwardSpeed(); },
			[](float value) { return FString::Printf(TEXT("%.1f km/h"), value * KilometresPerHour); }},
		{TEXT("Grade"), FColumn::Mean, [](const FMovement& movement) { return movement.GetTrackGrade(); },
			[](float value)
			{ return FString::Printf(TEXT("%.1f deg %.1f %%"), FMath::RadiansToDegrees(value), GetPercent(value)); }},
		{TEXT("Curvature"), FColumn::Mean, [](const FMovement& movement) { return movement.GetTrackCurvature(); },
			[](float value) { return FString::Printf(TEXT("%.1f deg"), value); }},
		{TEXT("Ftraction"), FColumn::SumOfDirected, [](const FMovement& movement) { return movement.GetTractiveForce(); },
			ShowForce},
		{TEXT("Fbrake"), FColumn::Sum, [](const FMovement& movement) { return movement.GetBrakingForce(); }, ShowForce},
		{TEXT(" (air)"), FColumn::Sum, [](const FMovement& movement) { return movement.GetAirBrakingForce(); }, ShowForce},
		{TEXT(" (dynamic)"), FColumn::Sum, [](const FMovement& movement) { return movement.GetDynamicBrakingForce(); },
			ShowForce},
		{TEXT("Froll"), FColumn::Sum, [](const FMovement& movement) { return movement.GetRollingResistance(); }, ShowForce},
		{TEXT("Fcurve"), FColumn::Sum, [](const FMovement& movement) { return movement.GetCurvatureResistance(); }, ShowForce},
		{TEXT("Fdrag"), FColumn::Sum, [](const FMovement& movement) { return movement.GetAirResistance(); }, ShowForce},
		{TEXT("Fgrade"), FColumn::Sum, [](const FMovement& movement) { return movement.GetGradientForce(); }, ShowForce},
		{TEXT("Power"), FColumn::Sum,
			[](const FMovement& movement) { return FindPower(movement) ? FindPower(movement)->GetTargetConsumption() : 0.f; },
			ShowPower},
		{TEXT("Regenerative"), FColumn::Sum,
			[](const FMovement& movement) { return FindPower(movement) ? FindPower(movement)->GetBaseProduction() : 0.f; },
			ShowPower},
	};

	/** Returns the name, the orientation, the role in the train and the driving direction. */
	TArray<FString> DescribeVehicle(const AQPRailroadVehicle& vehicle, const AQPLocomotive* master)
	{
		FString name = vehicle.GetName();
		for (const TCHAR* const noise : {TEXT("BP_"), TEXT("_C_"), TEXT("QP")})
		{
			name = name.Replace(noise, TEXT(""));
		}
		const TCHAR* role = TEXT("");
		const TCHAR* direction = TEXT("");
		if (const AQPLocomotive* const locomotive = Cast<AQPLocomotive>(&vehicle))
		{
			role = !master ? TEXT("Disabled") : master == locomotive ? TEXT("Master") : TEXT("Slave");
			const int32 reverser = locomotive->GetLocomotiveMovementComponent()->GetReverser();
			direction = reverser == 1 ? TEXT("F") : reverser == 0 ? TEXT("N") : reverser == -1 ? TEXT("R") : TEXT("Invalid");
		}
		return {name, vehicle.IsOrientationReversed() ? TEXT("--->") : TEXT("<---"), role, direction};
	}

	void DisplayVehicles(FDisplayDebugManager& lines, const AQPTrain& train)
	{
		constexpr float Width = 120.f;
		TArray<FString> titles = {TEXT(""), TEXT(""), TEXT(""), TEXT("Reverser")};
		TArray<FString> totals = {TEXT("Tot/Avg"), TEXT(""), TEXT(""), TEXT("")};
		TArray<TArray<FString>> rows;
		for (const AQPRailroadVehicle* const vehicle : train.GetConsist().Vehicles)
		{
			rows.Add(DescribeVehicle(*vehicle, train.GetMultipleUnitMaster()));
		}
		for (const FColumn& column : Columns)
		{
			float total = 0.f;
			for (int32 index = 0; index < rows.Num(); ++index)
			{
				const AQPRailroadVehicle& vehicle = *train.GetConsist().Vehicles[index];
				const FMovement* const movement = vehicle.GetRailroadVehicleMovementComponent();
				const float value = movement ? column.Get(*movement) : 0.f;
				rows[index].Add(column.Show == ShowPower && !vehicle.IsA<AQPLocomotive>() ? FString() : column.Show(value));
				total += column.Total == FColumn::SumOfDirected && vehicle.IsOrientationReversed() ? -value : value;
			}
			titles.Add(column.Title);
			totals.Add(column.Show(column.Total == FColumn::Mean ? total / float(FMath::Max(rows.Num(), 1)) : total));
		}
		for (int32 index = 0; index < rows.Num(); ++index)
		{
			rows[index].Add(train.GetConsist().Vehicles[index]->IsSimulated() ? TEXT("Sim") : TEXT(""));
		}
		DrawRow(lines, titles, Width);
		DrawRow(lines, totals, Width);
		for (const TArray<FString>& row : rows)
		{
			DrawRow(lines, row, Width);
		}
		EndGroup(lines, 5);
	}
}

void AQPRailroadSubsystem::Debug_DisplayTrains(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) const
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(FString::Printf(TEXT("Number of trains: %i"), mTrains.Num()));
	EndGroup(lines, 10);
	const int32 chosen = DebuggedTrainIndex.GetValueOnGameThread();
	const AQPTrain* const train = mTrains.IsValidIndex(chosen) ? mTrains[chosen].Get() : nullptr;
	if (!train)
	{
		for (int32 index = 0; index < mTrains.Num(); ++index)
		{
			lines.DrawString(FString::Printf(
				TEXT("%i: %s"), index, mTrains[index] ? *mTrains[index]->GetTrainName().ToString() : TEXT("None")));
		}
		return;
	}

	const FTrainConsist& consist = train->GetConsist();
	lines.DrawString(FString::Printf(TEXT("Train index '%i', named '%s' on track graph %i"), chosen,
		*train->GetTrainName().ToString(), train->GetTrackGraphID()));
	lines.DrawString(FString::Printf(TEXT("Vehicles: %i, Length: %i m, Mass: %i t, Max Speed: %i km/h"), consist.Vehicles.Num(),
		FMath::RoundToInt(consist.Length * Metres), FMath::RoundToInt(consist.Mass * Tonnes),
		FMath::RoundToInt(consist.MaxSpeed * KilometresPerHour)));
	lines.DrawString(FString::Printf(TEXT("Self Driving: %s"), train->IsSelfDrivingEnabled() ? TEXT("Yes") : TEXT("No")));
	if (train->IsSelfDrivingEnabled())
	{
		lines.DrawString(FString::Printf(TEXT("Error: %s"), *GetEnumName(train->GetSelfDrivingError())), 8);
		lines.DrawString(FString::Printf(TEXT("State: %s"), *GetEnumName(train->mSelfDrivingData.State)), 8);
	}
	lines.DrawString(FString::Printf(
		TEXT("Docked: %s, State: %s"), train->IsDocked() ? TEXT("Yes") : TEXT("No"), *GetEnumName(train->GetDockingState())));
	EndGroup(lines, 5);
	if (HasAuthority())
	{
		DisplayLookAhead(lines, train->GetAtcData(), consist.MaxSpeed);
	}

	const FTrainSimulationData& simulation = train->GetSimulationData();
	lines.DrawString(FString::Printf(TEXT("Simulation Data (%i vehicles)"), simulation.SimulatedVehicles.Num()));
	lines.DrawString(FString::Printf(TEXT("First Vehicle: %s"), *GetNameSafe(simulation.FirstVehicle)), 8);
	const auto showForce = [](const TCHAR* name, float force)
	{ return FString::Printf(TEXT("%s %.1f kN"), name, force * Kilonewtons); };
	DrawRow(lines,
		{showForce(TEXT("Fgravity"), simulation.GravitationalForce), showForce(TEXT("Ftraction"), simulation.TractiveForce),
			showForce(TEXT("Fgrade"), simulation.GradientForce), showForce(TEXT("Fres"), simulation.ResistiveForce),
			showForce(TEXT("Fbrake(air)"), simulation.AirBrakingForce),
			showForce(TEXT("Fbrake(dyn)"), simulation.DynamicBrakingForce)},
		180);
	lines.DrawString(FString::Printf(TEXT("Catch Offset: %.1f m"), simulation.CatchStopOffset * Metres));
	EndGroup(lines, 5);
	DisplayVehicles(lines, *train);
	for (AQPRailroadVehicle* const vehicle : consist.Vehicles)
	{
		vehicle->DisplayDebug(canvas, info, yl, yPos);
	}
}

void AQPRailroadSubsystem::Debug_DisplayTrackGraphs(UCanvas* canvas) const
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(FString::Printf(TEXT("Number of track graphs: %i"), mTrackGraphs.Num()));
	lines.DrawString(FString::Printf(TEXT("ID counter: %i"), mTrackGraphIDCounter));
	EndGroup(lines, 10);
	lines.DrawString(TEXT("Graphs"));
	for (const auto& [graphID, graph] : mTrackGraphs)
	{
		lines.DrawString(FString::Printf(TEXT("Graph %i"), graphID));
		lines.DrawString(FString::Printf(TEXT("Tracks: %i"), graph.Tracks.Num()), 8);
		lines.DrawString(FString::Printf(TEXT("Signal Blocks: %i"), graph.SignalBlocks.Num()), 8);
	}
}

void AQPRailroadSubsystem::Debug_DrawSignalBlocks(UCanvas* canvas) const
{
	static const FColor palette[] = {{0xE6, 0x19, 0x4B}, {0xF5, 0x82, 0x31}, {0xBF, 0xEF, 0x45}, {0x3C, 0xB4, 0x4B},
		{0x42, 0xD4, 0xF4}, {0x43, 0x63, 0xD8}, {0x91, 0x1E, 0xB4}, {0xF0, 0x32, 0xE6}, {0xA9, 0xA9, 0xA9}, {0xFA, 0xBE, 0xD4},
		{0xFF, 0xD8, 0xB1}, {0xFF, 0xFA, 0xC8}, {0xAA, 0xFF, 0xC3}, {0xDC, 0xBE, 0xFF}, {0xFF, 0xFF, 0xFF}, {0x80, 0x00, 0x00},
		{0x9A, 0x63, 0x24}, {0x80, 0x80, 0x00}, {0x46, 0x99, 0x90}, {0x00, 0x00, 0x75}};
	canvas->DisplayDebugManager.DrawString(TEXT("Showing signal block coloring."));
	for (const auto& [graphID, graph] : mTrackGraphs)
	{
		TMap<const FQPRailroadSignalBlock*, int32> indices;
		for (int32 index = 0; index < graph.SignalBlocks.Num(); ++index)
		{
			indices.Add(graph.SignalBlocks[index].Get(), index);
		}
		for (AQPBuildableRailroadTrack* const track : graph.Tracks)
		{
			if (const TSharedPtr<FQPRailroadSignalBlock> block = track->GetSignalBlock().Pin())
			{
				const FColor& color = palette[indices.FindRef(block.Get()) % UE_ARRAY_COUNT(palette)];
				UQPRailroadFunctionLibrary::DrawDebugTrack(track, 0, track->GetLength(), color);
			}
		}
	}
}

void AQPRailroadSubsystem::Debug_DrawReservations(UCanvas* canvas) const
{
	constexpr float Thickness = 75.f;
	canvas->DisplayDebugManager.DrawString(TEXT(
		"Colors:\nRed: Block Occupied\nYellow: Approved Exclusive Reservation\nYellow/White: Queued Exclusive Reservation\nCyan: "
		"Approved Path Reservation\nCyan/White: Queued Path Reservation\n"));
	for (const auto& [graphID, graph] : mTrackGraphs)
	{
		TMap<const FQPRailroadSignalBlock*, TArray<AQPBuildableRailroadTrack*>> tracks;
		for (AQPBuildableRailroadTrack* const track : graph.Tracks)
		{
			tracks.FindOrAdd(track->GetSignalBlock().Pin().Get()).Add(track);
		}
		for (const TSharedPtr<FQPRailroadSignalBlock>& block : graph.SignalBlocks)
		{
			const TArray<AQPBuildableRailroadTrack*>& all = tracks.FindOrAdd(block.Get());
			const auto draw = [&all](const FQPRailroadBlockReservation& reservation, bool isQueued, float thickness)
			{
				const FColor color = reservation.IsPathReservation ? FColor::Cyan : FColor::Yellow;
				DrawTracks(reservation.IsPathReservation ? reservation.RemainingTracks : all, color,
					isQueued ? FColor::White : color, thickness);
			};
			if (block->IsOccupied())
			{
				DrawTracks(all, FColor::Red, FColor::Red, 0);
			}
			for (const TSharedPtr<FQPRailroadBlockReservation>& reservation : block->GetApprovedReservations())
			{
				draw(*reservation, false, 0);
			}
			for (int32 index = 0; index < block->GetQueuedReservations().Num(); ++index)
			{
				draw(*block->GetQueuedReservations()[index], true, Thickness * float(index + 1));
			}
		}
	}
}
