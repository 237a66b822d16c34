# Tests in which the simulated board would get too far ahead if others ran beside them.
set_tests_properties(
    EngineTest.MeasuresARunUpAgainWhenItsModeSaysSo
    LongRun.LosesNeitherFramesNorMemory
    PROPERTIES RUN_SERIAL ON)
