import { type BufferGeometry, Group, type Material, Mesh } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';

/** Parts that never move by themselves, as one mesh for each material. */
export function joined(parts: Group, finish: (geometry: BufferGeometry) => BufferGeometry = (geometry) => geometry): Group {
  const byMaterial = new Map<Material, BufferGeometry[]>();
  parts.updateMatrixWorld(true);
  parts.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const { geometry } = part as Mesh;
    const shape = (geometry.index ? geometry.toNonIndexed() : geometry.clone()).applyMatrix4(part.matrixWorld);
    byMaterial.set(part.material, [...(byMaterial.get(part.material) ?? []), shape]);
  });
  const group = new Group();
  for (const [material, shapes] of byMaterial) group.add(new Mesh(finish(mergeGeometries(shapes)), material));
  return group;
}
