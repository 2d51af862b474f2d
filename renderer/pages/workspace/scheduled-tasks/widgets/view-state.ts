/** The state of a server read, as the views of a task's details receive it. */
export type ViewState<Data> =
  { status: 'ready'; data: Data } | { status: 'loading' | 'error' | 'unavailable'; message?: string };
