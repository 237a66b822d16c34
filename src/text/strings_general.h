#pragma once

#include "text/stringsection.h"

// Words and messages that many screens share, the modules, and the menus.
namespace text {

/// The characters that the keys 0 to 9 offer in text entry, small and capital. Those of key 1 begin with a
/// space as soon as a language is loaded.
struct StringSectionAlphabet : StringSection {
    StringSectionAlphabet() : StringSection("Alphabet") {}

    TEXT(btn0, "_-+/0");
    TEXT(btn1, ".,?1");
    TEXT(btn2, "abc2");
    TEXT(btn3, "def3");
    TEXT(btn4, "ghi4");
    TEXT(btn5, "jkl5");
    TEXT(btn6, "mno6");
    TEXT(btn7, "pqrs7");
    TEXT(btn8, "tuv8");
    TEXT(btn9, "wxyz9");
    TEXT(BTN0, "_-+/0");
    TEXT(BTN1, ".,?1");
    TEXT(BTN2, "ABC2");
    TEXT(BTN3, "DEF3");
    TEXT(BTN4, "GHI4");
    TEXT(BTN5, "JKL5");
    TEXT(BTN6, "MNO6");
    TEXT(BTN7, "PQRS7");
    TEXT(BTN8, "TUV8");
    TEXT(BTN9, "WXYZ9");
};
extern StringSectionAlphabet Alphabet;

struct StringSectionCommon : StringSection {
    StringSectionCommon() : StringSection("Common") {}

    TEXT(User, "user");
    TEXT(Amplitude, "Amplitude");
    TEXT(Phase, "Phase");
    TEXT(Speed, "Speed");
    TEXT(Mass, "Mass");
    TEXT(On, "on");
    TEXT(Off, "off");
    TEXT(Yes, "yes");
    TEXT(No, "no");
    TEXT(Default, "default");
    TEXT(EmptyList, "empty list");
    TEXT(Invalid, "INVALID");
    TEXT(Over, "over", "e.g.: value over 2.5mm/s");
    TEXT(Years, "years");
    TEXT(Days, "days");
    TEXT(Hours, "hours");
    TEXT(Minutes, "minutes");
    TEXT(Seconds, "seconds");
    TEXT(HourShortcut, "h", "shortcut for hour (one letter)");
    TEXT(MinuteShortcut, "m", "shortcut for minute (one letter)");
    TEXT(SecondShortcut, "s", "shortcut for second (one letter)");
    TEXT(Error, "Error");
    TEXT(TriggerError, "Trigger Error");
    TEXT(TachoError, "Tacho Error");
    TEXT(ImportOk, "Import Ok");
    TEXT(ImportError, "Import Error");
    TEXT(Warning, "Warning");
    TEXT(NoData, "No Data");
    TEXT(Loading, "Loading...");
    TEXT(WaitingForDisk, "Waiting for the flash disk...");
    TEXT(WaitingForBoard, "Waiting for the measurement board...");
    TEXT(Saving, "Saving...");
    TEXT(Deleting, "Deleting...");
    TEXT(Clearing, "Clearing...");
    TEXT(Closing, "Closing...");
    TEXT(Delete, "Delete");
    TEXT(DeleteQuestion, "Delete?");
    TEXT(ClearDataQuestion, "Clear data?");
    TEXT(ClearLastDataQuestion, "Clear last data?");
    TEXT(ClearChecksQuestion, "Clear checks?");
    TEXT(DisconnectUsbCable, "Disconnect USB cable");
    TEXT(Del, "Delete", "sign for key delete");
    TEXT(Bck, "Back", "sign for key backspace");
    TEXT(HoldKey, "grey: hold key", "what is grey on a key is done by holding it");
    TEXT(ConnectedToPc, "Connected to PC");
    TEXT(SwitchOff, "Switch Off...");
    TEXT(BatteryEmpty2, "Battery empty...");
    TEXT(NothingToMeas, "Nothing to meas");
    TEXT(ContinueMeasuringQuestion, "Continue measuring?");
    TEXT(Instrument, "Instrument");
    TEXT(PowerOff, "Power Off", "!should be short, max 1/3 of screen width");
    TEXT(PowerOffQuestion, "Power off the instrument?");
    TEXT(AutoPowerOff, "Auto Power Off");
    TEXT(EnterValue, "enter value");
    TEXT(EnterNumber, "enter number");
    TEXT(ManualEntry, "manual entry");
    TEXT(UndefinedSpeed, "undefined speed");
    TEXT(UsedSensor, "Used Sensor");
    TEXT(UsedSensors, "Used Sensors");
    TEXT(PrepositionOn_OnChannel, "on");
    TEXT(Min, "min");
    TEXT(Max, "max");
    TEXT(SaveDataQuestion, "Save data?");
    TEXT(Machine, "Machine");
    TEXT(Point, "Point");
    TEXT(ErrorWhileCreatingDirectory, "Error while creating directory");
    TEXT(OverwriteQuestion, "Overwrite?");
};
extern StringSectionCommon Common;

/// The function keys and the buttons of message boxes.
struct StringSectionFunc : StringSection {
    StringSectionFunc() : StringSection("Func") {}

    TEXT(Menu, "Menu", "!should be short, max 1/3 of screen width");
    TEXT(Info, "Info", "!should be short, max 1/3 of screen width");
    TEXT(Ok, "Ok");
    TEXT(Back, "Back");
    TEXT(Yes, "Yes");
    TEXT(No, "No");
    TEXT(Continue, "Continue");
    TEXT(Cancel, "Cancel");
    TEXT(Skip, "Skip");
    TEXT(Start, "Start");
    TEXT(Stop, "Stop");
    TEXT(Pause, "Pause");
    TEXT(Rewrite, "Rewrite");
    TEXT(Ignore, "Ignore");
    TEXT(Save, "Save");
};
extern StringSectionFunc Func;

/// The information screen.
struct StringSectionInfo : StringSection {
    StringSectionInfo() : StringSection("Info") {}

    TEXT(Date, "Date");
    TEXT(Time, "Time");
    TEXT(Version, "Version");
    TEXT(Built, "Built");
    TEXT(Battery, "Battery");
    TEXT(Memory, "Memory");
    TEXT(UsedMemory, "Used Memory");
    TEXT(FreeMemory, "Free Memory");
    TEXT(CalibrationDate, "Calibration Date");
    TEXT(CalibrationExp, "Calibration Exp.");
};
extern StringSectionInfo Info;

/// What the arrow keys do on a measuring screen, in the order of the modes.
struct StringSectionArrowModes : StringSection {
    StringSectionArrowModes() : StringSection("ArrowModes") {}

    TEXT(Select, "select");
    TEXT(Position, "position");
    TEXT(Cursor, "cursor");
    TEXT(Zoom, "zoom");
    TEXT(Move, "move");
    TEXT(Trend, "trend");
};
extern StringSectionArrowModes ArrowModes;

/// What is wrong with a setting.
struct StringSectionErrorTypes : StringSection {
    StringSectionErrorTypes() : StringSection("ErrorTypes") {}

    TEXT(InvalidValue, "invalid value");
    TEXT(MustBeLess, "must be less than");
    TEXT(MustBeLessOrEq, "must be less or equal to");
    TEXT(MustBeGreater, "must be greater than");
    TEXT(MustBeGreaterOrEq, "must be greater or equal to");
    TEXT(MustBeEq, "must be equal to");
    TEXT(MustBeNotEq, "must be not equal to");
};
extern StringSectionErrorTypes ErrorTypes;

/// The reasons of failed file operations: up to CorruptedData in the order of the codes of kovra::Ret. The
/// texts after CorruptedData belong to no code, and the codes after it have no text.
struct StringSectionInterfaceError : StringSection {
    StringSectionInterfaceError() : StringSection("InterfaceError") {}

    TEXT(NoError, "No Error");
    TEXT(SystError, "System Error");
    TEXT(Eof, "End of File");
    TEXT(BadVersion, "Bad Version");
    TEXT(BadVersionConvertable, "Old Version");
    TEXT(BadArg, "Bad Argument");
    TEXT(UnknownLevel, "Unknown Level");
    TEXT(UnknownDatacell, "Unknown Meas");
    TEXT(UnknownSpecWindow, "Unknown Spectrum Window");
    TEXT(ItemExists, "Item exists");
    TEXT(InvalidItem, "Invalid Item");
    TEXT(InvalidPath, "Invalid Path");
    TEXT(InvalidName, "Invalid Name");
    TEXT(Undefined, "Undefined");
    TEXT(DirNotCreated, "Directory not created");
    TEXT(DirNotDeleted, "Directory not deleted");
    TEXT(ParentNotFound, "Parent not found");
    TEXT(ParentBadLevel, "Parent is not suitable");
    TEXT(FileNotSpecified, "File not specified");
    TEXT(ValidityError, "Validity error");
    TEXT(StructSizeError, "Damaged file (struct size error)");
    TEXT(EmptyProject, "Empty project");
    TEXT(Conversion, "Cannot convert");
    TEXT(NoSpace, "Not enough space");
    TEXT(Write, "Writing error");
    TEXT(Read, "Reading error");
    TEXT(FileDescriptor, "File could not be opened");
    TEXT(CompatibilityError, "Compatibility Error");
    TEXT(InvalidArgument, "Invalid Argument");
    TEXT(NoData, "No Data");
    TEXT(CorruptedData, "Corrupted Data");
    TEXT(ErrorWhileReadingNotes, "Error while reading notes");
    TEXT(ErrorWhileWritingNotes, "Error while writing notes");
    TEXT(ErrorWhileCreatingNotesDirectory, "Error while creating notes directory");
    TEXT(NameTooLong, "The name is too long");
    TEXT(ErrorWhileWritingSettings, "Error while writing settings");
};
extern StringSectionInterfaceError InterfaceError;

/// Why a measurement cannot start, and what is wrong with a measured value.
struct StringSectionMeasError : StringSection {
    StringSectionMeasError() : StringSection("MeasError") {}

    TEXT(UnsupportedMeasType, "Unsupported meas type");
    TEXT(InvalidMeasSettings, "Invalid meas settings");
    TEXT(InvalidChannelsSettings, "Invalid channels setting");
    TEXT(InvalidSensorSettings, "Invalid sensor setting");
    TEXT(SensorDoesNotFit, "The sensor does not fit");
    TEXT(InvalidSensorPosition, "Invalid sensor position");
    TEXT(EnterSensorPosition, "Enter different positions for the two sensors. Menu: Sensors");
    TEXT(InvalidTriggerSettings, "Invalid trigger setting");
    TEXT(ImproperFreqRanges, "Improper frequency ranges");
    TEXT(NoMoreThanOneChannelWithFast, "No more than one channel can be used with fast sampling frequency.");
    TEXT(ImproperSignalSettings, "Improper signal setting");
    TEXT(ExternalTrigError, "Measurement is not allowed with external trigger");
    TEXT(PulsesPerRotationError, "Measurement is not allowed with pulses per rotation not equal 1");
    TEXT(AvgTachoError, "Measurement can be averaged only with tacho trigger");
    TEXT(TriggerControledError, "Trigger required");
    TEXT(TachoPulsesPerRotationTachoNotAvailable,
         "Tacho pulses per rotation not equal 1. Tacho trigger is not available.");
    TEXT(IcpError, "ICP Error");
    TEXT(CheckSensor, "Check the sensor and its cable, then measure again.");
    TEXT(Overload, "Overload");
    TEXT(LowerSensitivity, "The signal is too strong. Use a less sensitive sensor, then measure again.");
    TEXT(HighSpeed, "High speed");
    TEXT(LowSpeed, "Low speed");
    TEXT(NoSpeed, "No speed");
    TEXT(UnstableAmplitude, "Unstable amplitude");
    TEXT(UnstablePhase, "Unstable phase");
    TEXT(UnstableSpeed, "Unstable speed");
    TEXT(CommunicationError, "Communication error");
    TEXT(ResponseError, "Response error");
};
extern StringSectionMeasError MeasError;

struct StringSectionMessages : StringSection {
    StringSectionMessages() : StringSection("Messages") {}

    TEXT(EnterName, "Enter the name");
    TEXT(EnterValue, "Enter value");
    TEXT(InvalidValue, "Invalid value");
    TEXT(ItemExists, "Item exists");
    TEXT(CannotDeletePqsItems, "Items created in PQS cannot be deleted.");
    TEXT(CannotEditPqsItems, "Items created in PQS cannot be changed.");
    TEXT(CannotRenamePqsItems, "Items created in PQS cannot be renamed.");
    TEXT(SensorsDifference, "Sensors difference");
    TEXT(CalibrationOutOfDate, "Calibration out of date");
    TEXT(MeasurementError, "Measurement error");
    TEXT(BoardStopped, "The measurement board has stopped sending. Please start again.");
    TEXT(ErrStartingLinearization, "Error while starting linearization");
    TEXT(ErrInitializingFilter, "Error while initializing filter");
    TEXT(ErrSavingProject, "Error while saving project");
    TEXT(ErrLoadingProject, "Error while loading project");
    TEXT(ErrSavingData, "Error while saving data");
    TEXT(NotAllLoaded, "Not all stored results could be loaded");
    TEXT(ResultDamaged, "A stored result is damaged. Those behind it cannot be shown.");
    TEXT(DamagedPutAway, "Saved. An older result was damaged: it and those behind it were put away.");
    TEXT(ErrLoadingFile, "Error while loading file");
    TEXT(ErrSavingFile, "Error while saving file");
    TEXT(OlderProject, "The last save was damaged. The one before it has been opened.");
    TEXT(LimitsDamaged, "The alarm limits are damaged. Nothing is judged until they are set again.");
    TEXT(LeaveUnsavedQuestion, "Leave without saving?");
};
extern StringSectionMessages Messages;

/// The names of the modules, in the order of instrument::Modules from Analyzer on.
struct StringSectionModuls : StringSection {
    StringSectionModuls() : StringSection("Moduls") {}

    TEXT(Analyzer, "Analyzer", "Analyzer's title");
    TEXT(Route, "Route");
    TEXT(Runup, "Runup");
    TEXT(Vesko, "VESKO");
    TEXT(Strobo, "Strobo");
    TEXT(Balancer, "Balancer");
    TEXT(Meter, "Meter");
    TEXT(Recorder, "Recorder");
    TEXT(Ultrasound, "Ultrasound");
};
extern StringSectionModuls Moduls;

struct StringSectionModulsDescription : StringSection {
    StringSectionModulsDescription() : StringSection("ModulsDescription") {}

    TEXT(Analyzer,
         "Select the type of the measurement (from simple overall values through FFTs and time signals to "
         "more advanced measurements with Proximity probes such as Orbits), set up the measurement settings "
         "according to your requirements (frequency range, sampling, units etc.) and take all the predefined "
         "measurements simultaneously.");
    TEXT(Route,
         "Route module is used for day to day data collection of your factory machinery. Simply create your "
         "route tree with measurement points location in PQS software (possible also in free PQS version) "
         "and take the measurements regularly. Transfer collected data to PQS software to watch the trends "
         "and analyze the data.");
    TEXT(Runup,
         "Similar to Analyzer mode where you can setup any measurement which you like. RunUp allows you to "
         "control the saving of data for example as soon as possible, or by speed change, time change etc.");
    TEXT(Balancer,
         "Balancer allows you to perform one or two plane balancing job of rotating parts such as industrial "
         "fans, blowers, spindles etc.");
    TEXT(Recorder,
         "Unique measurement mode with unappreciated value. Recorder “records” the raw signal from the "
         "sensor, means raw signal from the machine. This allows to make a post processing of the signal "
         "later on your PC. You can play this record again and again and apply any measurement setting to "
         "it.");
    TEXT(Ultrasound,
         "Measurement of sound inaudible to the human ear - ultrasound. Typical applications are air leak "
         "detection, electric arc, or early bearing failure detection.");
};
extern StringSectionModulsDescription ModulsDescription;

/// Menu entries that several screens share.
struct StringSectionMenu : StringSection {
    StringSectionMenu() : StringSection("Menu") {}

    TEXT(DateTime, "Date and Time");
    TEXT(Global, "Global");
    TEXT(Trigger, "Trigger");
    TEXT(Sensors, "Sensors");
    TEXT(Update, "Update");
    TEXT(ExportLogs, "Export Logs");
    TEXT(Screenshot, "Screenshot");
    TEXT(Notes, "Notes");
};
extern StringSectionMenu Menu;

struct StringSectionMenuProject : StringSection {
    StringSectionMenuProject() : StringSection("MenuProject") {}

    TEXT(NewProject, "New Project");
    TEXT(CopyProject, "Copy Project");
    TEXT(RenameProject, "Rename Project");
    TEXT(DeleteProject, "Delete Project");
    TEXT(ClearProjectData, "Clear Project Data");
};
extern StringSectionMenuProject MenuProject;

struct StringSectionMenuRecord : StringSection {
    StringSectionMenuRecord() : StringSection("MenuRecord") {}

    TEXT(NewRecord, "New Record");
    TEXT(CopyRecord, "Copy Record");
    TEXT(RenameRecord, "Rename Record");
    TEXT(DeleteRecord, "Delete Record");
    TEXT(ClearRecordData, "Clear Record Data");
};
extern StringSectionMenuRecord MenuRecord;

struct StringSectionMenuRoute : StringSection {
    StringSectionMenuRoute() : StringSection("MenuRoute") {}

    TEXT(NewRoute, "New Route");
    TEXT(CopyRoute, "Copy Route");
    TEXT(RenameRoute, "Rename Route");
    TEXT(DeleteRoute, "Delete Route");
    TEXT(ClearRouteData, "Clear Route Data");
    TEXT(ClearRouteChecks, "Clear Route Checks");
};
extern StringSectionMenuRoute MenuRoute;

struct StringSectionMenuMachine : StringSection {
    StringSectionMenuMachine() : StringSection("MenuMachine") {}

    TEXT(NewMachine, "New Machine");
    TEXT(CopyMachine, "Copy Machine");
    TEXT(RenameMachine, "Rename Machine");
    TEXT(DeleteMachine, "Delete Machine");
    TEXT(ClearMachineData, "Clear Machine Data");
    TEXT(ClearMachineChecks, "Clear Machine Checks");
};
extern StringSectionMenuMachine MenuMachine;

struct StringSectionMenuPoint : StringSection {
    StringSectionMenuPoint() : StringSection("MenuPoint") {}

    TEXT(Point, "Point");
    TEXT(NewPoint, "New Point");
    TEXT(CopyPoint, "Copy Point");
    TEXT(RenamePoint, "Rename Point");
    TEXT(DeletePoint, "Delete Point");
    TEXT(ClearPointData, "Clear Point Data");
    TEXT(ClearPointChecks, "Clear Point Checks");
};
extern StringSectionMenuPoint MenuPoint;

/// The menu of a set, as a project of the analyser or the run-up is called.
struct StringSectionMenuSet : StringSection {
    StringSectionMenuSet() : StringSection("MenuSet") {}

    TEXT(Set, "Set");
    TEXT(NewSet, "New Set");
    TEXT(CopySet, "Copy Set");
    TEXT(RenameSet, "Rename Set");
    TEXT(DeleteSet, "Delete Set");
    TEXT(ClearSetData, "Clear Set Data");
};
extern StringSectionMenuSet MenuSet;

/// The menu of the measurements of one place.
struct StringSectionMenuMeas : StringSection {
    StringSectionMenuMeas() : StringSection("MenuMeas") {}

    TEXT(NewMeasBasic, "New Meas (Basic)");
    TEXT(NewMeasAdvanced, "New Meas (Advanced)");
    TEXT(CopyMeas, "Copy Meas");
    TEXT(MeasInfo, "Meas Info");
    TEXT(EditMeas, "Edit Meas");
    TEXT(DeleteMeas, "Delete Meas");
    TEXT(SaveData, "Save Data");
    TEXT(ViewTrend, "View Trend");
    TEXT(ViewActual, "View Actual");
    TEXT(ClearData, "Clear Data");
    TEXT(ClearLastData, "Clear Last Data");
    TEXT(Export, "Export");
    TEXT(ExportToCsv, "Export to csv");
    TEXT(ExportToCsvAll, "Export to csv (all)");
    TEXT(GraphMaxMin, "Graph Max/Min");
    TEXT(GraphProperties, "Graph Properties");
};
extern StringSectionMenuMeas MenuMeas;

/// The menu of the sensors. AC, DC and Tacho also name channels.
struct StringSectionMenuSensors : StringSection {
    StringSectionMenuSensors() : StringSection("MenuSensors") {}

    TEXT(Ac, "AC");
    TEXT(Dc, "DC");
    TEXT(Tacho, "Tacho");
    TEXT(AllAcSensors, "All AC Sensors");
    TEXT(AllDcSensors, "All DC Sensors");
    TEXT(AllTachoSensors, "All Tacho Sensors");
    TEXT(AllBearings, "All Bearings");
    TEXT(AllIso, "All ISO");
    TEXT(SettlingProlongation, "Settling Prolongation");
};
extern StringSectionMenuSensors MenuSensors;

struct StringSectionMenuNotes : StringSection {
    StringSectionMenuNotes() : StringSection("MenuNotes") {}

    TEXT(AddNote, "Add Note");
    TEXT(EditNote, "Edit Note");
    TEXT(DeleteNote, "Delete Note");
    TEXT(UserText, "user text");
    TEXT(EmptyList, "empty list");
};
extern StringSectionMenuNotes MenuNotes;

}  // namespace text
