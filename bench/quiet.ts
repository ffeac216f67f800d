// Figures are printed with console.info. What the host logs of its engines would drown them.
console.log = () => {};
