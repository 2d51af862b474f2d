import { CompileConfigNotFoundError, errorMessageOf } from '../model/compile-errors';
import type { Translate } from '../model/translate';
import type { ViewState } from '../widgets/view-state';

/** Data takes precedence over an error, so a failed refresh leaves the last result on screen. */
export function viewStateOf<Data>(data: Data | undefined, error: unknown, t: Translate): ViewState<Data> {
  if (data !== undefined) return { status: 'ready', data };
  if (!error) return { status: 'loading' };
  if (error instanceof CompileConfigNotFoundError) {
    return { status: 'unavailable', message: t('no_compile_tasks', {}, '暂无编译任务') };
  }
  return {
    status: 'error',
    message: errorMessageOf(error) || t('compile_read_failed', {}, '读取失败，请重试'),
  };
}
