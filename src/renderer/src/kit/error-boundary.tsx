import { t } from "@shared/i18n/translate";
import { TriangleAlert } from "lucide-react";
import { Component, type ErrorInfo, type ReactNode } from "react";

interface ErrorBoundaryProps {
  fallback?: ReactNode;
  children: ReactNode;
}

/** Keeps a fault in drawing its children from emptying the window. It stays failed until it gets a new `key`. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error("[ErrorBoundary]", error, info.componentStack);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      this.props.fallback ?? (
        <p role="alert" className="small bad flex items-center gap-2 p-2">
          <TriangleAlert className="icon tiny" />
          {t("app.errorBoundary.fallback")}
        </p>
      )
    );
  }
}
