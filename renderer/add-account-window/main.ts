import '@shared/styles/base.css';
import { useTheme } from '@shared/theme/useTheme';
import { createApp } from 'vue';
import AddAccountWindow from './AddAccountWindow.vue';

// This page lies around pages from outside, so it has no bridge: the main process says all it needs
// in its address, and calls `setStatus`.
const query = new URLSearchParams(location.search);
useTheme().applyTheme(query.get('theme'));
createApp(AddAccountWindow, { offersBrowser: query.has('browser') }).mount('#app');
