export { default as QuickAddFillFromText } from '../fill/QuickAddFillFromText.vue';
export { default as TaskPanels } from './TaskPanels.vue';
