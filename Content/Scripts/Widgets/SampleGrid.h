#pragma once

class UUserWidget;

/**
 * Gives everything in a window that takes the focus its place: whatever stands in a panel of its own is a row. Keys and gamepad then go from
 * one to the next, if the window has a grid helper called "Navigation".
 */
void LayOutWindow(const UUserWidget& window);
