import { type ThemeConfig, theme } from 'antd';

/** Builds antd's theme from the page's CSS variables, so `data-theme` must be set first. */
export function antdTheme(dark: boolean, reduceMotion: boolean): ThemeConfig {
  const page = getComputedStyle(document.documentElement);
  const c = (name: string) => page.getPropertyValue(`--kx-ui-color-${name}`).trim();
  const [tint, edge] = dark ? ['1f', '4d'] : ['1a', '40'];
  const all = (names: string[], value: string) => Object.fromEntries(names.map((name) => [name, value]));
  const status = (name: string, tone: string, bg = tone + tint) => ({
    ...all(
      ['', 'Hover', 'Active', 'Text', 'TextHover', 'TextActive'].map((end) => `color${name}${end}`),
      tone,
    ),
    ...all([`color${name}Bg`, `color${name}BgHover`], bg),
    ...all([`color${name}Border`, `color${name}BorderHover`], tone + edge),
  });
  const tag = (key: string, tone: string, bg = tone + tint) => ({
    [`${key}1`]: bg,
    [`${key}3`]: tone + edge,
    [`${key}6`]: tone,
    [`${key}7`]: tone,
  });
  const colours = {
    ...status('Success', c('success')),
    ...status('Warning', c('warning')),
    ...status('Error', c('danger')),
    ...status('Info', c('accent'), c('accent-bg')),
    ...all(
      ['colorPrimary', 'colorPrimaryText', 'colorPrimaryBorder', 'colorPrimaryBorderHover', 'colorLink'],
      c('accent'),
    ),
    ...all(['colorPrimaryHover', 'colorPrimaryTextHover', 'colorLinkHover'], c('accent-hover')),
    ...all(['colorPrimaryActive', 'colorPrimaryTextActive', 'colorLinkActive'], c('accent-active')),
    ...all(['colorPrimaryBg', 'colorPrimaryBgHover'], c('selected')),
    ...all(['colorFill', 'colorFillSecondary'], c('fill')),
    ...all(['colorFillTertiary', 'colorFillQuaternary'], c('hover')),
    ...all(['colorBorderSecondary', 'colorBorderDisabled'], c('border')),
    colorBorder: c('border-strong'),
    colorText: c('text-1'),
    colorTextSecondary: c('text-2'),
    colorTextTertiary: c('text-3'),
    colorTextQuaternary: c('text-disabled'),
    colorBgLayout: c('frame'),
    colorBgContainer: c('surface'),
    colorBgElevated: c('raised'),
    colorBgSpotlight: c('inverse'),
    colorBgMask: c('mask'),
    ...tag('blue', c('accent'), c('accent-bg')),
    ...tag('cyan', c('teal')),
    ...tag('green', c('success')),
    ...tag('orange', c('warning')),
    ...tag('red', c('danger')),
    ...tag('volcano', c('volcano')),
    ...tag('gold', c('gold')),
    ...tag('purple', c('purple')),
    ...tag('magenta', c('magenta')),
  };
  return {
    algorithm: [dark ? theme.darkAlgorithm : theme.defaultAlgorithm, (_, map) => ({ ...map!, ...colours })],
    token: {
      fontFamily: 'var(--kx-ui-font)',
      fontFamilyCode: 'var(--kx-ui-font-mono)',
      fontWeightStrong: 600,
      fontSize: 13,
      fontSizeSM: 12,
      fontSizeLG: 14,
      fontSizeXL: 16,
      lineHeight: 20 / 13,
      lineHeightSM: 1.5,
      controlHeight: 28,
      controlHeightSM: 24,
      controlHeightLG: 34,
      borderRadius: 6,
      borderRadiusSM: 4,
      borderRadiusLG: 10,
      colorTextPlaceholder: c('text-3'),
      colorTextLightSolid: c('on-accent'),
      controlItemBgActive: c('selected'),
      lineWidthFocus: 2,
      boxShadow: 'var(--kx-ui-shadow-dialog)',
      boxShadowSecondary: 'var(--kx-ui-shadow-popover)',
      motion: !reduceMotion,
      motionEaseInOut: 'var(--kx-ui-ease)',
      motionEaseOut: 'var(--kx-ui-ease)',
    },
    components: {
      Button: {
        defaultShadow: 'none',
        primaryShadow: 'none',
        dangerShadow: 'none',
        iconGap: 6,
        paddingInline: 12,
      },
      Message: { boxShadow: 'var(--kx-ui-shadow-popover)', boxShadowTertiary: 'var(--kx-ui-shadow-popover)' },
      Segmented: { trackBg: c('fill'), itemSelectedBg: c('thumb') },
      Table: {
        headerBg: c('sunken'),
        headerColor: c('text-2'),
        headerSplitColor: 'transparent',
        cellPaddingBlockSM: 6,
        cellPaddingInlineSM: 12,
      },
      Tabs: {
        itemColor: c('text-2'),
        itemSelectedColor: c('text-1'),
        horizontalItemGutter: 20,
        horizontalItemPadding: '8px 0',
        horizontalMargin: '0',
      },
      Tag: { defaultBg: c('fill'), defaultColor: c('text-2') },
      Image: { colorTextLightSolid: '#fff' },
      Upload: { colorTextLightSolid: '#fff' },
    },
  };
}
