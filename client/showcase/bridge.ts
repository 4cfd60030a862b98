import type { ViewName } from './rules/views.ts';

/** For whatever drives the page from outside. */
interface VehicleBridge {
  goTo(view: string): void;
  setMode(mode: string): void;
  setPaint(paint: string): void;
  setScreen(on?: boolean): void;
  readonly screen: number;
  readonly view: ViewName;
  readonly mode: string;
  readonly door: number;
  readonly moving: boolean;
}
declare global {
  interface Window {
    zuntstar?: VehicleBridge;
  }
}
