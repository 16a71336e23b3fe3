import { disableAutoUnmount, enableAutoUnmount } from '@vue/test-utils';
import { afterEach } from 'vitest';

/*
 * What a test mounts ends with it: the tests of pages share one window, where it would go on hearing
 * events. The library remembers the former file's wish, which has gone with that file.
 */
disableAutoUnmount();
enableAutoUnmount(afterEach);
