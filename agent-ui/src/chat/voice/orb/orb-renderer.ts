/*
 * Compiles the orb's two shaders into one WebGL2 program and draws a single square that covers the
 * canvas. Setup runs once and leaves program, buffer and attribute bound, so `render` just sets
 * the size and uniforms and draws. `dispose` frees the GPU objects, and `render` must not be
 * called after it.
 */
import { FRAGMENT_SHADER, VERTEX_SHADER } from './orb-shaders';

/**
 * The keys must equal the fragment shader's uniform names, because `render` looks up locations by
 * key.
 */
export type OrbUniforms = Record<'uTime' | 'uLevel' | 'uPhase' | 'uReveal' | 'uSpeaking', number>;

const FULL_SQUARE = new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]);
const MAX_PIXEL_RATIO = 2;

/** Returns nothing when WebGL2 isn't available. */
export function createOrbRenderer(canvas: HTMLCanvasElement) {
  const gl = canvas.getContext('webgl2', { depth: false });
  if (!gl) return undefined;
  const program = gl.createProgram();
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX_SHADER],
    [gl.FRAGMENT_SHADER, FRAGMENT_SHADER],
  ] as const) {
    const shader = gl.createShader(type);
    if (!shader) return undefined;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    gl.deleteShader(shader);
  }
  gl.linkProgram(program);
  // A shader that failed to compile shows up here too, as a failed link.
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) return undefined;

  const buffer = gl.createBuffer();
  // biome-ignore lint/correctness/useHookAtTopLevel: this is WebGL's method, not a React hook
  gl.useProgram(program);
  gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
  gl.bufferData(gl.ARRAY_BUFFER, FULL_SQUARE, gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);

  return {
    render(uniforms: OrbUniforms): void {
      // A width of 100 CSS pixels at a ratio of 3 gives 200; a hidden canvas gives 1.
      const size = Math.max(Math.round(canvas.clientWidth * Math.min(devicePixelRatio, MAX_PIXEL_RATIO)), 1);
      // Setting a canvas size clears it and reallocates its buffer, even when the value is
      // unchanged.
      if (canvas.width !== size || canvas.height !== size)
        Object.assign(canvas, { width: size, height: size });
      gl.viewport(0, 0, size, size);
      for (const [name, value] of Object.entries(uniforms))
        gl.uniform1f(gl.getUniformLocation(program, name), value);
      gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    },
    dispose(): void {
      gl.deleteBuffer(buffer);
      gl.deleteProgram(program);
    },
  };
}
