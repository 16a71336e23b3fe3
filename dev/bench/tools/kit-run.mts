const module = await import('../' + process.argv[2] + '.ts');
for (const f of await module.default()) console.log(f.name, Number(f.value.toPrecision(3)), f.unit, f.limit ?? '');
process.exit(0);
