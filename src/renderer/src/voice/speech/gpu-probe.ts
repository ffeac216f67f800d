export const GPU_POWER_PREFERENCE = "high-performance";

export interface GpuProbeResult {
  available: boolean;
  /** Vendor and architecture. */
  name: string | null;
}

const NO_GPU: GpuProbeResult = { available: false, name: null };

/** A fallback adapter is software, and counts as no graphics card. */
export async function probeGpu(): Promise<GpuProbeResult> {
  try {
    const adapter = await navigator.gpu.requestAdapter({ powerPreference: GPU_POWER_PREFERENCE });
    // Older browsers say it on the adapter itself.
    if (!adapter || adapter.info.isFallbackAdapter || Reflect.get(adapter, "isFallbackAdapter"))
      return NO_GPU;
    const { vendor, architecture } = adapter.info;
    return { available: true, name: [vendor, architecture].filter(Boolean).join(" ") || null };
  } catch {
    return NO_GPU;
  }
}
