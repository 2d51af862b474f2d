import { expect, test } from 'vitest';
import { disarmContent, loadsResource } from './disarm-content';

test.each([
  ['<p onclick="x()">a<script>x()</script><form></form></p>', '<p>a</p>'],
  ['<a href=" javascript:x()">a</a>', '<a>a</a>'],
  ['<a href="file:///etc/passwd">a</a>', '<a>a</a>'],
  ['<a href="/settings">a</a>', '<a>a</a>'],
  [`<a href="${location.origin}/x">a</a>`, '<a>a</a>'],
  ['<a href="https://example.com/">a</a>', '<a href="https://example.com/">a</a>'],
  ['<a href="mailto:a@example.com">a</a>', '<a href="mailto:a@example.com">a</a>'],
  ['<a href="#note">a</a>', '<a href="#note">a</a>'],
  ['<img src="https://example.com/a.png">', '<img>'],
  ['<img src="data:image/png;base64,AA==">', '<img src="data:image/png;base64,AA==">'],
  ['<p style="background: url(//example.com)">a</p>', '<p>a</p>'],
])('%s', (html, expected) => {
  const template = Object.assign(document.createElement('template'), { innerHTML: html });
  disarmContent(template.content);
  expect(template.innerHTML).toBe(expected);
});

test.each([
  ['--a: \\75rl(//example.com)', true],
  ['background: image-set("//example.com" 1x)', true],
  ['background: url("data:image/png;base64,AA=="), url(//example.com)', true],
  ['background: url("data:image/png;base64,AA==")', false],
  ['content: counter(item) "\\9 "; fill: url(#gradient)', false],
])('whether %s loads something', (css, expected) => expect(loadsResource(css)).toBe(expected));
