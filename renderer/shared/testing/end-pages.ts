import { enableAutoUnmount } from '@vue/test-utils';
import { afterEach } from 'vitest';

/** What a test mounts ends with it, for all tests of pages: it would go on hearing events. */
enableAutoUnmount(afterEach);
