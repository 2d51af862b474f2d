import { Popover } from '@ui-base/controls/floating/popover';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { SearchIcon } from '@workspace-ui/icons/interface-icons';
import { type KeyboardEvent, useRef, useState } from 'react';
import { AclPrincipalPopup, type PrincipalChoiceProps } from './acl-principal-popup';

interface AclPrincipalPickerProps extends PrincipalChoiceProps {
  disabled: boolean;
  autoFocus: boolean;
}

/** The field that searches for users and groups to add. */
export function AclPrincipalPicker({ disabled, autoFocus, onAdd, ...choice }: AclPrincipalPickerProps) {
  const { text } = choice;
  const input = useRef<HTMLInputElement>(null);
  // The popup is open exactly while there is a keyword, even an empty one.
  const [keyword, setKeyword] = useState<string>();
  const isOpen = keyword !== undefined && !disabled;
  const close = () => {
    input.current?.focus();
    setKeyword(undefined);
  };
  const openByKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || (event.key !== 'ArrowDown' && event.key !== 'Enter')) return;
    event.preventDefault();
    setKeyword(keyword ?? '');
  };
  const popup = (
    <AclPrincipalPopup
      {...choice}
      keyword={keyword ?? ''}
      onCancel={close}
      onAdd={(entries) => {
        close();
        onAdd(entries);
      }}
    />
  );
  return (
    <Popover
      trigger="click"
      clickToClose={false}
      placement="bottom"
      alignment="start"
      className="kx-file-browser-acl-picker"
      ariaLabel={text.addPrincipal}
      portalWithinModal
      disabled={disabled}
      open={isOpen}
      onOpenChange={(open) => setKeyword(open ? '' : undefined)}
      content={popup}
    >
      <div className="kx-file-browser-acl__add">
        <TextInput
          ref={input}
          role="combobox"
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          aria-label={text.addPrincipal}
          aria-disabled={disabled || undefined}
          placeholder={text.addPrincipal}
          prefix={<SearchIcon />}
          autoFocus={autoFocus}
          readOnly={disabled}
          value={keyword ?? ''}
          onChange={(event) => setKeyword(event.target.value)}
          onKeyDown={disabled ? undefined : openByKey}
        />
      </div>
    </Popover>
  );
}
