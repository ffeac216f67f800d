const MAX_PACKAGE_SPEC_LENGTH = 200;

// Nothing that reads as an option or means something to a shell: a spec may pass through cmd.exe.
const PACKAGE_SPEC_PATTERN = /^[A-Za-z0-9@][A-Za-z0-9@/._:+-]*$/;

export function isValidPackageSpec(spec: string): boolean {
  return spec.length <= MAX_PACKAGE_SPEC_LENGTH && PACKAGE_SPEC_PATTERN.test(spec);
}
