import './gallery.css';
import { createPinia } from 'pinia';
import { createApp, defineAsyncComponent } from 'vue';
import { useTheme } from '@shared/theme/useTheme';
import Gallery from './Gallery.vue';
import StoryPage from './StoryPage.vue';
import { stories } from './stories';

// `?story=Button&theme=dark` shows one story alone: a document of its own, as a window's page is.
const query = new URLSearchParams(location.search);
const load = stories[query.get('story') ?? ''];

if (load) useTheme().applyTheme(query.get('theme'));
const app = load ? createApp(StoryPage, { story: defineAsyncComponent(load) }) : createApp(Gallery);
app.use(createPinia()).mount('#app');
