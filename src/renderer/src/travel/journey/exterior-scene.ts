/*
 * Renders an aircraft or a simple car with three.js into an element of the page. The scene is set
 * up first, then the body is filled, and only after that do the resize observer and the input
 * listeners start. Dragging and arrow keys both turn the one `body` group and draw again. Two
 * abort signals divide the work: the caller's `removed` triggers the release, and the inner one
 * takes the listeners off.
 */
import {
  AmbientLight,
  Box3,
  BoxGeometry,
  CylinderGeometry,
  DirectionalLight,
  Group,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from "three";

/**
 * Caps the pixels drawn on dense screens: a ratio of 3 is drawn at 2, which is 4 instead of 9
 * pixels per CSS pixel.
 */
const MAX_PIXEL_RATIO = 2;
/**
 * In radians, so a drag of 100 pixels turns the body by 0.8, about 46 degrees.
 */
const TURN_PER_PIXEL = 0.008;
const KEY_TURNS = new Map([
  ["ArrowLeft", -0.2],
  ["ArrowRight", 0.2],
]);
const AIRCRAFT_SIZE = 5;

/** What can be seen from outside; the aircraft's model lies at an address of the page. */
type Exterior = { kind: "vehicle" } | { kind: "aircraft"; url: string };

/**
 * Draws it into the area, to be turned by dragging and with the arrow keys, until `removed`. Nothing moves by itself,
 * so it is drawn only after a change. Fails when there is no picture to show, and leaves nothing behind.
 */
export async function showExterior(
  area: HTMLElement,
  exterior: Exterior,
  removed: AbortSignal,
): Promise<void> {
  // Throws where WebGL can't be had, before anything is attached that would need a release.
  const renderer = new WebGLRenderer({ antialias: true, alpha: true, powerPreference: "low-power" });
  const listening = new AbortController();
  const { signal } = listening;
  const camera = new PerspectiveCamera(38, 1, 0.1, 100);
  const scene = new Scene();
  const body = new Group();
  const draw = () => renderer.render(scene, camera);
  const observer = new ResizeObserver(resize);

  function resize() {
    // At least 1, so that a collapsed area doesn't make the aspect a division by zero.
    const width = Math.max(area.clientWidth, 1);
    const height = Math.max(area.clientHeight, 1);
    // False leaves the canvas's CSS size to the page. Setting the size empties the canvas, which
    // is why a draw has to follow.
    renderer.setSize(width, height, false);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    draw();
  }

  // Reached by the caller's abort or by a failed load. Aborting `listening` also removes the abort
  // listener itself.
  function release() {
    listening.abort();
    observer.disconnect();
    renderer.dispose();
    // The browser allows only a few at a time, and wouldn't free this one soon.
    renderer.forceContextLoss();
    renderer.domElement.remove();
  }

  renderer.setPixelRatio(Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO));
  area.append(renderer.domElement);
  // Registered before the model is awaited, so that a removal during loading frees the context at
  // once.
  removed.addEventListener("abort", release, { signal });
  camera.position.set(0, 4.5, 13);
  camera.lookAt(0, 0, 0);
  const sun = new DirectionalLight("white", 2.8);
  sun.position.set(4, 8, 5);
  scene.add(new AmbientLight("white", 2.2), sun, body);

  try {
    if (exterior.kind === "aircraft") await addAircraft(body, exterior.url);
    else addVehicle(body);
  } catch (error) {
    // After an abort the listener has already released everything.
    if (!removed.aborted) release();
    throw error;
  }
  // The area was left while the model loaded. Going on would observe and draw with a renderer that
  // is already disposed.
  if (removed.aborted) return;

  observer.observe(area);
  resize();
  const turn = (angle: number) => {
    body.rotation.y += angle;
    draw();
  };
  followPointer(area, (pixels) => turn(pixels * TURN_PER_PIXEL), signal);
  area.addEventListener(
    "keydown",
    ({ key }) => {
      const angle = KEY_TURNS.get(key);
      if (angle) turn(angle);
    },
    { signal },
  );
}

/**
 * Reports the horizontal distance since the last event, not since the start: pressed at 100, then
 * moved to 110 and 125, it passes on 10 and 15. `from` is null while nothing is dragged.
 */
function followPointer(area: HTMLElement, onDrag: (pixels: number) => void, signal: AbortSignal): void {
  let from: number | null = null;
  const end = () => {
    from = null;
  };
  area.addEventListener(
    "pointerdown",
    ({ clientX, pointerId }) => {
      from = clientX;
      // Keeps the moves and the release coming when the pointer leaves the area.
      area.setPointerCapture(pointerId);
    },
    { signal },
  );
  area.addEventListener(
    "pointermove",
    ({ clientX }) => {
      if (from === null) return;
      onDrag(clientX - from);
      from = clientX;
    },
    { signal },
  );
  area.addEventListener("pointerup", end, { signal });
  area.addEventListener("pointercancel", end, { signal });
}

/** Only the model that comes with the page. */
function shippedModel(url: string): string {
  const { origin, pathname, href } = new URL(url, location.href);
  // The name may go on before its ending, as in "/assets/a350-generic-x1.glb", but must be the
  // last part of the path on the page's own origin.
  const isShipped = origin === location.origin && /\/a350-generic[^/]*\.glb$/.test(pathname);
  if (!isShipped) throw new Error("unbundled model");
  return href;
}

async function addAircraft(body: Group, url: string): Promise<void> {
  const address = shippedModel(url);
  const { GLTFLoader } = await import("three/addons/loaders/GLTFLoader.js");
  const { scene: model } = await new GLTFLoader().loadAsync(address);
  const size = new Box3().setFromObject(model).getSize(new Vector3());
  // A model without geometry has an empty box of size zero, and the scale below would become
  // infinite.
  if (!Number.isFinite(size.length()) || size.length() === 0) throw new Error("empty model");
  // Brings the longest side to 5: a model 50 units long is scaled by 0.1.
  model.scale.multiplyScalar(AIRCRAFT_SIZE / Math.max(size.x, size.y, size.z));
  body.add(model);
  // Moves the middle of the model to the group's origin, so that it turns about itself. The box is
  // measured in world space, so this has to come before the group is turned and moved.
  model.position.sub(new Box3().setFromObject(body).getCenter(new Vector3()));
  body.rotation.y = -0.4;
  body.position.x = -4;
}

function addVehicle(body: Group): void {
  const paint = new MeshStandardMaterial({ color: "#7fc4ae", metalness: 0.45, roughness: 0.35 });
  const glass = new MeshStandardMaterial({ color: "#12454d", metalness: 0.25, roughness: 0.1 });
  const tyre = new MeshStandardMaterial({ color: "#15181a", roughness: 0.85 });

  const hull = new Mesh(new BoxGeometry(4.8, 0.95, 2.05), paint);
  // The hull reaches up to 1.025 and the cabin starts at 1.005, so they overlap slightly and show
  // no gap.
  hull.position.y = 0.55;
  const cabin = new Mesh(new BoxGeometry(2.9, 0.75, 1.86), glass);
  cabin.position.set(-0.15, 1.38, 0);
  body.add(hull, cabin);
  for (const x of [-1.55, 1.55]) {
    for (const z of [-1.06, 1.06]) {
      const wheel = new Mesh(new CylinderGeometry(0.48, 0.48, 0.22, 24), tyre);
      // A cylinder stands upright by default. A quarter turn lays its axis across the car, whose
      // length runs along x.
      wheel.rotation.x = Math.PI / 2;
      wheel.position.set(x, 0.18, z);
      body.add(wheel);
    }
  }
  body.rotation.y = -0.5;
}
