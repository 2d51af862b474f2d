import { hashKey } from '@tanstack/react-query';
import { useMemo } from 'react';
import { CompilationSourceContext } from '../frame/compilation-source-context';
import { CompileQueryKeys } from '../queries/query-keys';
import { CompilationDetails, type CompilationDetailsProps } from './compilation-details';

/** Shows the details of one compile task, and provides its data source to every view inside them. */
export function CompileTasksProvider(props: CompilationDetailsProps) {
  const { scope, workspaceEdition, source, name } = props;
  const scopeKey = CompileQueryKeys.scope({ ...scope, workspaceEdition });
  const scopeHash = hashKey(scopeKey);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the hash stands for the key's content
  const value = useMemo(() => ({ source, scopeKey }), [source, scopeHash]);
  return (
    <CompilationSourceContext key={`${scopeHash} ${name}`} value={value}>
      <CompilationDetails {...props} />
    </CompilationSourceContext>
  );
}
