import { camelize, getCurrentInstance, toHandlerKey } from 'vue';

/**
 * The component's own `emit`, heard also once the component has gone, when Vue drops it: what was on its
 * way to the service as somebody turned to another view still has to reach the window.
 */
export function useLastingEmit<Emit extends (name: never, ...payload: never[]) => void>(
  emit: Emit,
): Emit {
  const instance = getCurrentInstance();
  const tell = (name: string, ...payload: unknown[]): void => {
    if (!instance?.isUnmounted) return (emit as unknown as typeof tell)(name, ...payload);
    const listener: unknown = instance.vnode.props?.[toHandlerKey(camelize(name))];
    if (typeof listener === 'function') listener(...payload);
  };
  return tell as unknown as Emit;
}
