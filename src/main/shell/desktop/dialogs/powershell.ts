/*
 * Builds PowerShell scripts that show Windows Forms dialogs. Each script text is constant and
 * reads its values from `$in`, so a title or path is never parsed as code. Chosen paths are
 * written to standard output, and a refusal ends with exit code 1.
 */
import type { FileFilter } from "../../desktop-types";
import { type DialogProgram, globs, type Invocation } from "./dialog-program";

/** Runs a fixed script on `$in`, which comes as JSON through the environment. */
const script = (body: string, input: object): Invocation => ({
  args: [
    "-NoProfile",
    "-NonInteractive",
    "-STA",
    "-EncodedCommand",
    Buffer.from(
      `$ErrorActionPreference = 'Stop'; $ProgressPreference = 'SilentlyContinue'
      [Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
      Add-Type -AssemblyName System.Windows.Forms
      [Windows.Forms.Application]::EnableVisualStyles()
      $in = $env:ORU_DIALOG | ConvertFrom-Json
      $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
      ${body}`,
      "utf16le",
    ).toString("base64"),
  ],
  env: { ORU_DIALOG: JSON.stringify(input) },
});

/**
 * Pasted into the scripts below, which must have set `$dialog` first; `$owner` comes from the
 * common opening. In these templates only `${…}` is filled in by TypeScript, while a bare `$name`
 * reaches PowerShell.
 */
const SHOW = "if ($dialog.ShowDialog($owner) -ne 'OK') { exit 1 }";

const FOLDER = `$dialog = New-Object Windows.Forms.FolderBrowserDialog -Property @{ Description = $in.title; SelectedPath = $in.path }
  ${SHOW}; $dialog.SelectedPath`;

/**
 * A Windows file name can't contain "|", so the joined list splits back cleanly. The character
 * must stay the same as `separator`.
 */
const FILES = `$dialog = New-Object Windows.Forms.OpenFileDialog -Property @{ Title = $in.title; InitialDirectory = $in.path; Filter = $in.filter; Multiselect = $in.several }
  ${SHOW}; $dialog.FileNames -join '|'`;

const SAVE = `$dialog = New-Object Windows.Forms.SaveFileDialog -Property @{ Title = $in.title; FileName = $in.path; Filter = $in.filter }
  ${SHOW}; $dialog.FileName`;

// The system's message box can't name its buttons.
const QUESTION = `$dialog = New-Object Windows.Forms.Form -Property @{ Text = $in.title; AutoSize = $true; AutoSizeMode = 'GrowAndShrink'; FormBorderStyle = 'FixedDialog'; StartPosition = 'CenterScreen'; MinimizeBox = $false; MaximizeBox = $false }
  $flow = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; Padding = 16 }
  $text = New-Object Windows.Forms.Label -Property @{ Text = $in.message; AutoSize = $true; UseMnemonic = $false; Margin = 8 }
  $yes = New-Object Windows.Forms.Button -Property @{ Text = $in.confirmLabel; AutoSize = $true; DialogResult = 'OK' }
  $no = New-Object Windows.Forms.Button -Property @{ Text = $in.cancelLabel; AutoSize = $true; DialogResult = 'Cancel' }
  $flow.Controls.AddRange(@($text, $yes, $no)); $flow.SetFlowBreak($text, $true); $dialog.Controls.Add($flow)
  $dialog.AcceptButton = $no; $dialog.CancelButton = $no; $dialog.ActiveControl = $no
  ${SHOW}`;

/**
 * `[void]` keeps the pressed button's name out of the output.
 */
const ERROR = "[void][Windows.Forms.MessageBox]::Show($owner, $in.message, $in.title, 'OK', 'Error')";

/**
 * Windows Forms reads names and patterns as alternating parts between bars:
 * "Images|*.png;*.jpg|All|*". A bar inside a name would shift the pairs, hence the space.
 */
const filterText = (filters: FileFilter[] = []) =>
  filters
    .map(({ name, extensions }) => `${name.replaceAll("|", " ")}|${globs(extensions).join(";")}`)
    .join("|");

/**
 * An uncaught script error also exits with 1, as a refusal does, but it writes to standard error.
 * A refusal writes nothing there, so any visible character means failure. Progress output is
 * switched off in the script for the same reason.
 */
export const powershell: DialogProgram = {
  name: "powershell",
  separator: "|",
  failure: /\S/,
  // The folder script doesn't use `filter` or `several`. For the other kinds one script serves,
  // and only "files" allows several.
  open: ({ kind, title = "", defaultPath = "", filters }) =>
    script(kind === "folder" ? FOLDER : FILES, {
      title,
      path: defaultPath,
      filter: filterText(filters),
      several: kind === "files",
    }),
  save: ({ title = "", defaultPath = "", filters }) =>
    script(SAVE, { title, path: defaultPath, filter: filterText(filters) }),
  // Enter and Escape both press the cancel button, so agreeing takes a deliberate step. Closing
  // the window counts as cancelling too.
  confirmWarning: ({ title = "", message, confirmLabel, cancelLabel }) =>
    script(QUESTION, { title, message, confirmLabel, cancelLabel }),
  showError: (title, message) => script(ERROR, { title, message }),
};
