// What lies deep gets less light: in the cabin, in the wheel arches and under the floor.
import { BufferAttribute, type BufferGeometry, type Material } from 'three';
import { CABIN_FLOOR, FRONT_Z, glassEdge, LENGTH, type Point3, section, smooth, widthAt } from '../rules/vehicle-shape.ts';

/** In the cabin, the deeper the darker. */
export const inCabin = ([, y]: Point3): number => 0.2 + 0.45 * (1 - smooth(CABIN_FLOOR - 0.1, 1.3, y));

/** On the body itself: its cabin, its arches and its underside. */
export function onBody(place: Point3): number {
  const [x, y, z] = place;
  const sec = section((z - FRONT_Z) / LENGTH);
  const [edgeX, edgeY] = glassEdge(sec);
  const isInside = Math.abs(x) < edgeX && y >= CABIN_FLOOR - 0.001 && y < edgeY - 0.001;
  if (isInside) return inCabin(place);
  const pressedIn = Math.min(1, Math.max(0, widthAt(sec, y) - Math.abs(x)) / 0.2);
  const below = smooth(0.6, 1, (sec.mid - y) / sec.hh);
  return Math.max(0.92 * pressedIn, 0.8 * below);
}

export function shelter(geometry: BufferGeometry, depthAt: (place: Point3) => number): BufferGeometry {
  const places = geometry.getAttribute('position');
  const depths = Float32Array.from({ length: places.count }, (_, index) =>
    depthAt([places.getX(index), places.getY(index), places.getZ(index)]),
  );
  return geometry.setAttribute('shelter', new BufferAttribute(depths, 1));
}

/** Takes a mesh's shelter into account, where it has one. A lamp's reflection is no brighter than an edge can be drawn smooth. */
export function litBySurroundings<M extends Material>(material: M): M {
  material.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nattribute float shelter;\nvarying float vShelter;')
      .replace('#include <begin_vertex>', '#include <begin_vertex>\nvShelter = shelter;');
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', '#include <common>\nvarying float vShelter;')
      .replace('#include <opaque_fragment>', 'outgoingLight = min(outgoingLight * (1.0 - vShelter), 2.0);\n#include <opaque_fragment>');
  };
  return material;
}
