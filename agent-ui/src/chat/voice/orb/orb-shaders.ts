/**
 * The vertex shader passes the square's corners through, so that a fragment knows its position
 * between -1 and 1. The fragment shader divides that position by the pulse and the eased
 * `uReveal`, then `sky` mixes layered noise into waves and clouds. With `uSpeaking` at 1, a level
 * of 0.16 scales the disc to about 0.94, and 0.78 to about 0.99. `uPhase` is compared as an index:
 * from 3 on the energy is at least 0.18, and 6 adds a pink tint, so reordering the phases changes
 * the picture. The colour is multiplied by its coverage, as a canvas expects by default.
 */
export const VERTEX_SHADER = `#version 300 es
layout(location = 0) in vec2 aPosition;
out vec2 vPosition;
void main() {
  vPosition = aPosition;
  gl_Position = vec4(aPosition, 0.0, 1.0);
}`;

/** Draws a drifting sky inside a disc that grows in, and that pulses while the user speaks. */
export const FRAGMENT_SHADER = `#version 300 es
precision highp float;
uniform float uTime, uLevel, uPhase, uReveal, uSpeaking;
in vec2 vPosition;
out vec4 color;

float hash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }

float noise(vec2 p) {
  vec2 cell = floor(p), f = smoothstep(0.0, 1.0, fract(p));
  return mix(mix(hash(cell), hash(cell + vec2(1, 0)), f.x), mix(hash(cell + vec2(0, 1)), hash(cell + 1.0), f.x), f.y);
}

float fractal(vec2 p) {
  float sum = 0.0, amplitude = 0.52;
  for (int octave = 0; octave < 4; octave++) {
    sum += amplitude * noise(p);
    p = mat2(0.8, -0.6, 0.6, 0.8) * p * 2.03;
    amplitude *= 0.48;
  }
  return sum;
}

float bump(float distance, float width) { return exp(-distance * distance / (width * width)); }

vec3 sky(vec2 p) {
  float energy = max(uLevel, 0.18 * step(2.5, uPhase));
  float t = 0.24 * uTime;
  float a = fractal(p * 0.82 + vec2(t, -0.6 * t));
  float b = fractal(p * 1.08 + vec2(-0.7 * t, 0.4 * t) + 5.0);
  float c = fractal(p * 1.62 + vec2(0.3 * t, 0.9 * t) + 11.0);
  p += vec2(a - b, b - c) * mix(0.16, 0.3, energy);

  float waves = mix(0.09, 0.17, energy) * sin(2.1 * p.x + 3.0 * t) + 0.045 * sin(5.3 * p.x - 4.0 * t);
  float clouds = 0.24 * bump(p.x - 0.12 - 0.16 * sin(2.0 * t), 0.45) + 0.12 * bump(p.x + 0.62, 0.3);
  float height = p.y - (waves + clouds + 0.5 * (a - 0.5) - 0.15);

  vec3 upper = mix(vec3(0.322, 0.322, 1.0), vec3(0.557, 0.588, 1.0), b);
  vec3 lower = mix(vec3(0.961, 0.969, 1.0), vec3(0.929, 0.937, 0.988), c);
  vec3 tone = mix(lower, upper, smoothstep(-0.34, 0.34, height));
  tone = mix(tone, vec3(0.89, 0.91, 1.0), 0.3 * bump(height, 0.2));
  tone = mix(tone, vec3(0.675, 0.706, 1.0), 0.08 * bump(length(p - vec2(-0.34, 0.28)), 0.5));
  return mix(tone, vec3(1.0, 0.72, 0.75), 0.38 * step(5.5, uPhase));
}

void main() {
  float pulse = max(1.0 - 0.075 * uSpeaking + 0.085 * uSpeaking * uLevel, 0.9);
  vec2 p = vPosition / (pulse * 0.99 * (0.055 + 0.945 * smoothstep(0.0, 1.0, uReveal)));
  float outside = length(p) - 0.99;
  float coverage = 1.0 - smoothstep(-max(1.35 * fwidth(outside), 0.001), 0.0, outside);
  vec3 tone = mix(sky(p), vec3(0.929, 0.937, 1.0), 0.055 * smoothstep(-0.045, 0.0, outside));
  color = vec4(tone * coverage, coverage);
}`;
