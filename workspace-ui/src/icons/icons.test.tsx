/*
 * Renders icons into a DOM and reads back the attributes, styles and classes of the svg elements.
 * The hand-drawn icons are checked for what they tell assistive technology and for how a caller's
 * props combine with the defaults. The generated sets are checked for class prefixes and for
 * colour. Most cases go through `draw` and then compare plain attribute values.
 */
import { render } from '@testing-library/react';
import type { IconProps } from '@ui-base/icons/drawing';
import { createRef, type ReactElement } from 'react';
import { expect, test } from 'vitest';
import * as menuIcons from './halvet/menu-icons';
import * as taskIcons from './halvet/task-icons';
import { CheckIcon, CopyIcon } from './interface-icons';
import { UiIcon } from './ui-icon';

const draw = (icon: ReactElement) => render(icon).container.querySelector('svg')!;
/**
 * An absent attribute gives null and an empty one gives '', so the expected lists can tell the two
 * apart.
 */
const attributes = (svg: SVGElement, ...names: string[]) => names.map((name) => svg.getAttribute(name));

test.each<[string, Omit<IconProps, 'name'>, (string | null)[]]>([
  ['no name', {}, ['true', null]],
  ['an empty name', { 'aria-label': '' }, ['true', '']],
  ['a name', { 'aria-label': 'Done' }, [null, 'Done']],
  ['a name, but hidden all the same', { 'aria-label': 'Done', 'aria-hidden': true }, ['true', 'Done']],
])('assistive technology and an icon with %s', (_, props, expected) => {
  expect(attributes(draw(<CheckIcon {...props} />), 'aria-hidden', 'aria-label')).toEqual(expected);
  // UiIcon works out its ARIA attributes itself while CheckIcon gets them from withIconAria, so
  // the same rows hold both to one behaviour.
  expect(attributes(draw(<UiIcon name="tool" {...props} />), 'aria-hidden', 'aria-label')).toEqual(expected);
});

test("what an icon's user sets replaces its frame, styles one by one", () => {
  const ref = createRef<SVGSVGElement>();
  const svg = draw(<CopyIcon ref={ref} width={20} style={{ color: 'red' }} />);
  // Setting the width alone leaves the height at 12, since neither is derived from the other.
  expect(attributes(svg, 'width', 'height', 'viewBox')).toEqual(['20', '12', '0 0 12 12']);
  expect([svg.style.display, svg.style.color]).toEqual(['block', 'red']);
  expect(ref.current).toBe(svg);
});

test('a small icon takes its size from its user, else its own', () => {
  expect(attributes(draw(<UiIcon name="history" />), 'width', 'height')).toEqual(['12.667', '12.667']);
  expect(attributes(draw(<UiIcon name="history" width={24} />), 'width', 'height')).toEqual(['24', '12.667']);
});

test('the classes of a generated icon follow the prefix of its own set', () => {
  const { container } = render(
    <taskIcons.IconPrefixContext value={{ prefix: 'host' }}>
      <taskIcons.HalvetIconRefresh spin className="turning" />
      <taskIcons.HalvetIconRefresh prefix="own" />
      <menuIcons.HalvetIconRefresh />
    </taskIcons.IconPrefixContext>,
  );
  // The menu set has its own context, so the prefix given through the task set's context does not
  // reach the third icon.
  expect([...container.children].map((svg) => svg.getAttribute('class')?.trim())).toEqual([
    'host-icon host-icon-refresh host-icon-loading turning',
    'own-icon own-icon-refresh',
    'halvet-icon halvet-icon-refresh',
  ]);
});

test('a generated icon takes the text colour on request, but never for its lines', () => {
  const { HalvetIconStrokedClose, HalvetIconFile, HalvetIconFolderUpload } = taskIcons;
  const colours = (icon: ReactElement) => {
    const part = draw(icon).querySelector('path')!;
    // Looks at the first path only, and at its stroke only when it has no fill attribute.
    return part.getAttribute('fill') ?? part.getAttribute('stroke');
  };
  expect(colours(<HalvetIconStrokedClose />)).toContain('#3F3F51');
  expect(colours(<HalvetIconStrokedClose useCurrentColor />)).toBe('currentColor');
  expect(colours(<HalvetIconFile useCurrentColor />)).toContain('#3F3F51');
  expect(colours(<HalvetIconFolderUpload />)).toBe('currentColor');
  expect(colours(<HalvetIconFolderUpload useCurrentColor={false} />)).toBe('#000');
});
