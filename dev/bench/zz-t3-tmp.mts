process.chdir('/tmp/t3');
const { default: run } = await import('/work/main/dev/bench/zz-t3-alt.ts');
await run();
