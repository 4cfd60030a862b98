// While a block follows the pointer every frame is its own: saving and what the server answers wait until it is let go.

const LOOK_AGAIN = 100;

let isDragging = false;

export function setDragging(isOn: boolean): void {
  isDragging = isOn;
}

export const isDragged = (): boolean => isDragging;

export async function whenStill(): Promise<void> {
  while (isDragging) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN));
}
