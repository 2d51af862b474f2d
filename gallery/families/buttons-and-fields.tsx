/*
 * Renders buttons, form fields, selects and time pickers in their main states, each group as a
 * component that the exported family lists under a title. Where a control needs a value, the
 * component holds it in local state and passes the setter back as the change handler, so the
 * examples can be operated by hand. Labels are looked up with say during rendering, not when the
 * module loads. No values are shared between the groups.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { randomDailyTime } from '@workspace-ui/compile/time-value';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Radio } from '@workspace-ui/components/fields/radio';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { TimePickerField } from '@workspace-ui/components/time-picker/time-picker';
import { CopyIcon, SearchIcon } from '@workspace-ui/icons/interface-icons';
import { useState } from 'react';
import { type Family, say } from '../family';

/**
 * The const assertion keeps the literal types, so that each entry is accepted as a button variant
 * instead of widening to string. Buttons and ButtonStates both loop over it, so a variant added
 * here appears in both.
 */
const VARIANTS = ['primary', 'secondary', 'text'] as const;

function Buttons() {
  // Two sizes times three variants give six buttons. The result is an array of arrays, and the
  // keys need to be unique only within an inner one, which is why the variant alone is enough
  // although it recurs for the second size.
  return (['default', 'small'] as const).map((size) =>
    VARIANTS.map((variant) => (
      <Button key={variant} size={size} variant={variant}>
        {say('保存设置', 'Save settings')}
      </Button>
    )),
  );
}

function ButtonStates() {
  // Starts as true so the loading look is visible at once. The last button flips it for the three
  // variants and the icon button together, and takes no loading prop itself, so it stays usable.
  const [loading, setLoading] = useState(true);
  return (
    <>
      {VARIANTS.map((variant) => (
        <Button key={variant} variant={variant} loading={loading}>
          {say('同步', 'Sync')}
        </Button>
      ))}
      <Button loading={loading}>
        <CopyIcon width={14} height={14} />
        {say('复制', 'Copy')}
      </Button>
      {VARIANTS.map((variant) => (
        <Button key={variant} variant={variant} disabled>
          {say('不可用', 'Not available')}
        </Button>
      ))}
      <Button variant="text" onClick={() => setLoading(!loading)}>
        {say('切换加载', 'Toggle loading')}
      </Button>
    </>
  );
}

function Fields() {
  const [address, setAddress] = useState('http://127.0.0.1:8020');
  const [mode, setMode] = useState('daily');
  // Object.entries turns this into the radio buttons in the order written here, with the key as
  // the value and the translation as the label. The 'never' choice is rendered disabled, so mode
  // moves between 'daily' and 'weekly'.
  const modes = { daily: say('每天', 'Daily'), weekly: say('每周', 'Weekly'), never: say('不更新', 'Never') };
  // FormField passes its children a control object, which is spread into the input before the
  // example's own props so that those win on a clash. The radios take control.id as their shared
  // name instead, which makes the browser treat them as one group.
  return (
    <div style={{ width: 320 }}>
      <FormField
        id="address"
        label={say('服务地址', 'Server URL')}
        description={say('以 http:// 或 https:// 开头', 'Starts with http:// or https://')}
        error={address.startsWith('http') ? undefined : say('这不是一个地址', 'This is not an address')}
      >
        {(control) => (
          <TextInput {...control} value={address} onChange={(event) => setAddress(event.target.value)} />
        )}
      </FormField>
      <FormField id="search" label={say('带图标与禁用', 'With an icon, and disabled')}>
        {(control) => (
          <TextInput {...control} prefix={<SearchIcon />} placeholder={say('搜索', 'Search')} disabled />
        )}
      </FormField>
      <FormField id="frequency" group label={say('更新频率', 'Frequency')}>
        {(control) =>
          Object.entries(modes).map(([value, text]) => (
            <Radio
              key={value}
              name={control.id}
              value={value}
              checked={mode === value}
              disabled={value === 'never'}
              onChange={() => setMode(value)}
            >
              {text}
            </Radio>
          ))
        }
      </FormField>
    </div>
  );
}

/**
 * A function rather than a constant, so that the names are translated again on each render of
 * Selects.
 */
const cities = () => [
  ['beijing', say('北京', 'Beijing')],
  ['shanghai', say('上海', 'Shanghai')],
  ['guangzhou', say('广州', 'Guangzhou')],
  ['shenzhen', say('深圳', 'Shenzhen')],
  ['chengdu', say('成都', 'Chengdu')],
  ['hangzhou', say('杭州', 'Hangzhou')],
];

function Selects() {
  // The selection is an array of values even for the single select, so an empty array stands for
  // no choice.
  const [one, setOne] = useState<string[]>([]);
  const [many, setMany] = useState(['beijing', 'shanghai', 'guangzhou', 'chengdu']);
  // The same option elements are handed to all five selects, which works because React elements
  // are immutable descriptions. Shenzhen is disabled in each of them. The default in the
  // destructuring only satisfies the type, since each row has a value.
  const options = cities().map(([value = '', text]) => (
    <SelectOption key={value} value={value} disabled={value === 'shenzhen'}>
      {text}
    </SelectOption>
  ));
  return (
    <>
      <div className="gallery-column">
        <Select aria-label={say('单选', 'One')} value={one} onChange={setOne}>
          {options}
        </Select>
        <Select
          aria-label={say('多选', 'Several')}
          multiple
          searchable
          maxTagCount={10}
          value={many}
          onChange={setMany}
          popupFooter={
            <Button size="small" variant="text">
              {say('新增城市', 'Add a city')}
            </Button>
          }
        >
          {options}
        </Select>
      </div>
      <div className="gallery-column">
        <Select aria-label={say('加载中', 'Loading')} loading status="error">
          {options}
        </Select>
        <Select aria-label={say('禁用', 'Disabled')} disabled>
          {options}
        </Select>
      </div>
      <Select aria-label={say('简单', 'Simple')} variant="simple" defaultValue={['hangzhou']}>
        {options}
      </Select>
    </>
  );
}

function Times() {
  // The function itself is passed, not its result, so React calls it once for the first render and
  // the time does not jump on later ones.
  const [time, setTime] = useState(randomDailyTime);
  const texts = {
    'aria-label': say('更新时间', 'Update time'),
    hourLabel: say('时', 'Hour'),
    minuteLabel: say('分', 'Minute'),
  };
  return (
    <>
      <TimePickerField {...texts} value={time} onChange={setTime} />
      <TimePickerField {...texts} value="07:05" disabled />
    </>
  );
}

/**
 * The shorthand entries use the component name as the example title, so renaming Buttons or Fields
 * also renames what is listed. Quoted keys set the title independently.
 */
export default {
  title: 'Buttons and fields',
  examples: {
    Buttons,
    'Buttons at work': ButtonStates,
    Fields,
    Select: Selects,
    'Time picker': Times,
  },
} satisfies Family;
