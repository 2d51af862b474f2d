/*
 * Puts a group of code blocks behind a toggle button. `children` is a function that is called only
 * while the group is shown, so collapsed blocks aren't mounted and lose their own state.
 */
import { useEffect, useState } from 'react';
import { useMarkdownRenderContext } from '../render-context';
import type { CodeBarProps } from '../slot-types';

/** A button that shows and hides a group of code blocks. */
export function CodeBar(props: CodeBarProps) {
  const { showBar = true, children, onCodeBarMounted } = props;
  const { prefix, translate } = useMarkdownRenderContext();
  const [expanded, setExpanded] = useState(props.defaultExpand ?? false);
  // `void` keeps React from taking a returned value for a cleanup function. The effect stands
  // before the early return, so it also runs when there is no bar.
  useEffect(() => void onCodeBarMounted?.(), [onCodeBarMounted]);
  if (!showBar) return children(true);

  // Used only when `loading` is off; texts from the props win over the translated ones.
  const finishedLabel = expanded
    ? (props.expandedFinishedText ?? translate.codeBarExpandedFinishedText)
    : (props.unExpandFinishedText ?? translate.codeBarUnExpandFinishedText);
  const toggle = () => {
    setExpanded(!expanded);
    props.onCodeBarExpandChange?.(!expanded);
  };
  return (
    <div className={`${prefix}__code-bar`}>
      <button
        type="button"
        className={`${prefix}__code-bar-button`}
        aria-expanded={expanded}
        data-copy-skip=""
        onClick={toggle}
      >
        {props.loading ? (props.codeBarLoadingText ?? translate.codeBarLoadingText) : finishedLabel}
      </button>
      {expanded && <div className={`${prefix}__code-bar-body`}>{children(true)}</div>}
    </div>
  );
}
