// Draws the aircraft of the journey atlas anew: `node scripts/aircraft-model.mjs`. Nose to the right, in metres.
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import {
  BoxGeometry,
  BufferGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  Group,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  Shape,
  Vector2,
} from "three";
import { GLTFExporter } from "three/addons/exporters/GLTFExporter.js";
import { ROOT } from "./project.mjs";

const FILE = join(ROOT, "src/renderer/src/travel/journey/assets/a350-generic.glb");

/** The exporter was written for browsers. */
globalThis.FileReader = class {
  async readAsArrayBuffer(blob) {
    this.result = await blob.arrayBuffer();
    this.onloadend();
  }
};

const paint = new MeshStandardMaterial({ name: "paint", color: 0x8fa6b2, metalness: 0.2, roughness: 0.4 });
const trim = new MeshStandardMaterial({ name: "trim", color: 0x1f5f73, metalness: 0.3, roughness: 0.4 });
const dark = new MeshStandardMaterial({ name: "dark", color: 0x20282c, metalness: 0.2, roughness: 0.3 });

const aircraft = new Group();

/** @param {BufferGeometry} geometry */
function add(geometry, material, [x, y, z] = [0, 0, 0]) {
  // Nothing of it is textured.
  geometry.deleteAttribute("uv");
  const part = new Mesh(geometry, material);
  part.position.set(x, y, z);
  aircraft.add(part);
  return part;
}

/** A flat surface between two chords, given as [x of the front edge, length], `span` apart. */
function surface([rootFront, rootLength], [tipFront, tipLength], span, thickness) {
  const outline = new Shape([
    new Vector2(rootFront, 0),
    new Vector2(tipFront, span),
    new Vector2(tipFront - tipLength, span),
    new Vector2(rootFront - rootLength, 0),
  ]);
  return new ExtrudeGeometry(outline, { depth: thickness, bevelEnabled: false });
}

const RADIUS = 3;
/** From the tail to the nose: how far along, and how thick. */
const BODY = [
  [-33, 0.15],
  [-30, 0.9],
  [-24, 2],
  [-17, 2.85],
  [-12, RADIUS],
  [25, RADIUS],
  [28, 2.7],
  [31, 1.9],
  [32.6, 0.9],
  [33, 0],
];
add(
  new LatheGeometry(
    BODY.map(([along, radius]) => new Vector2(radius, along)),
    32,
  ),
  paint,
).rotation.z = -Math.PI / 2;
add(new BoxGeometry(1.4, 0.7, 3.6), dark, [29.2, 1.5, 0]);

for (const side of [1, -1]) {
  const wing = add(surface([8, 12], [-10, 2.4], 30, 0.5), paint, [0, -1.4, side * 1.5]);
  // Slightly upwards to the tip.
  wing.rotation.x = side * (Math.PI / 2 - 0.09);
  const stabiliser = add(surface([-24, 6], [-30, 2], 9, 0.3), paint, [0, 0.8, side * 0.8]);
  stabiliser.rotation.x = side * (Math.PI / 2 - 0.1);
  add(new CylinderGeometry(1.7, 1.3, 5.5, 24), trim, [6, -3.2, side * 10]).rotation.z = -Math.PI / 2;
  add(new CylinderGeometry(1.45, 1.45, 0.1, 24), dark, [8.76, -3.2, side * 10]).rotation.z = -Math.PI / 2;
}
add(surface([-20, 9], [-29, 3.2], 9.5, 0.4), trim, [0, 1.6, -0.2]);

writeFileSync(FILE, Buffer.from(await new GLTFExporter().parseAsync(aircraft, { binary: true })));
